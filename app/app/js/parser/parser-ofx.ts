/**
 * Reads bank and card statements in Open Financial Exchange form, OFX and QFX alike: version 1,
 * whose elements have no closing tags, and version 2, which is XML.
 */

import type { CsvRow } from "../csv/csv-core.ts";
import { parseDateHandler } from "../csv/csv-handlers/date.ts";
import type { DroppedRow, DropReason } from "../csv/parser-context.ts";
import {
  decodeHtmlEntities,
  leadingNumber,
  nonBlankLines,
  oneLine,
  plainDecimal,
  stripBOM,
} from "../lib/text.ts";

export interface OfxResult {
  transactions: CsvRow[];
  /** Transactions without a usable date or amount, and those told twice. */
  droppedRows: DroppedRow[];
  spec: Partial<OfxSpec>;
  error?: "empty" | "no_ofx_tag";
}

export interface OfxSpec {
  format: "ofx";
  currency: string;
  acctId: string | undefined;
  acctType: string | undefined;
  bankId: string | undefined;
}

export function isOFX(text: unknown): boolean {
  if (typeof text !== "string") return false;
  const head = text.slice(0, 1024);
  if (/OFXHEADER:\d|<\?OFX\s/i.test(head)) return true;
  return /<OFX>/i.test(head) && /<STMTTRN>/i.test(text.slice(0, 4096));
}

/** Without `accountName`, the rows carry the name of the file's first account. */
export function parseOFX(text: unknown, accountName?: string): OfxResult {
  const source = stripBOM(text);
  if (!source) return { transactions: [], droppedRows: [], spec: {}, error: "empty" };
  const start = source.search(/<OFX>/i);
  if (start < 0) return { transactions: [], droppedRows: [], spec: {}, error: "no_ofx_tag" };

  const body = withoutCdata(source.slice(start));
  const acctId = extractTag(body, "ACCTID") || undefined;
  const acctType = extractTag(body, "ACCTTYPE") || undefined;
  const ownName = acctId && `${acctType ?? "Account"} …${acctId.slice(-4)}`;
  const account = accountName || ownName || "OFX Import";

  const transactions: CsvRow[] = [];
  const droppedRows: DroppedRow[] = [];
  const seen = new Set<string>();
  const linesBefore = countLines(source.slice(0, start));
  for (const { text: block, isWhole, owner, line } of extractTransactionBlocks(body)) {
    const drop = (reason: DropReason) =>
      droppedRows.push({ reason, raw: block.trim(), lineNum: linesBefore + line });
    const row = isWhole ? readTransaction(block, account) : "unhandled";
    if (typeof row === "string") {
      drop(row);
      continue;
    }
    // Some banks give many payments one id, so the id alone does not make two payments one.
    const id = extractTag(block, "FITID");
    const key = `${owner}|${id}|${row.date}|${row.amount}`;
    if (id && seen.has(key)) drop("repeated");
    else transactions.push(row);
    seen.add(key);
  }
  const currency = extractTag(body, "CURDEF") || "USD";
  const bankId = extractTag(body, "BANKID") || undefined;
  return { transactions, droppedRows, spec: { format: "ofx", currency, acctId, acctType, bankId } };
}

function readTransaction(block: string, account: string): CsvRow | DropReason {
  const date = parseOFXDate(extractTag(block, "DTPOSTED") || extractTag(block, "DTUSER") || "");
  if (!date) return "bad-date";
  const figure = extractTag(block, "TRNAMT") ?? "";
  const amount = leadingNumber(plainDecimal(figure, figure.includes(",") ? "," : "."));
  if (amount === null) return "missing-amount";

  const name = oneLine(decodeHtmlEntities(extractTag(block, "NAME") ?? ""));
  const memo = oneLine(decodeHtmlEntities(extractTag(block, "MEMO") ?? ""));
  const isTold = memo.toLowerCase() === name.toLowerCase();
  const description = isTold ? name : [name, memo].filter(Boolean).join(" — ");
  const raw = description || extractTag(block, "FITID") || "OFX Transaction";
  return { date, raw, amount: amount + 0, balance: 0, account };
}

/** The first eight digits are the day; time and time zone may follow. */
function parseOFXDate(text: string): string | undefined {
  const day = text.replace(/\D/g, "").slice(0, 8);
  return day.length === 8 ? parseDateHandler(day, "ISO").ok : undefined;
}

/** The value of the first such element, with or without a closing tag. */
function extractTag(text: string, tag: string): string | undefined {
  const [, value] =
    new RegExp(`<${tag}>([^<]*)</${tag}>`, "i").exec(text) ??
    new RegExp(`<${tag}>([^<\\r\\n]*)`, "i").exec(text) ??
    [];
  return value?.trim();
}

interface TransactionBlock {
  text: string;
  /** False where the file breaks off or a closing tag is missing: its values may be cut short. */
  isWhole: boolean;
  /** The id of the account that it belongs to. */
  owner: string;
  /** Counted from 1. */
  line: number;
}

/**
 * What stands between the tags of each transaction. Where no transaction is closed, each ends at
 * the next one, or at the first closing tag of anything.
 */
function extractTransactionBlocks(body: string): TransactionBlock[] {
  const areClosed = /<\/STMTTRN>/i.test(body);
  const boundary = areClosed ? /<\/?STMTTRN>/gi : /<STMTTRN>|<\//gi;
  const blocks: TransactionBlock[] = [];
  let owner = "";
  let line = 1;
  let counted = 0;
  let end = 0;
  for (const match of body.matchAll(/<STMTTRN>|<ACCTID>([^<\r\n]*)/gi)) {
    // The account on the other side of a transfer stands inside the transaction.
    if (match.index < end) continue;
    if (match[1] !== undefined) {
      owner = match[1].trim();
      continue;
    }
    boundary.lastIndex = match.index + match[0].length;
    const last = boundary.exec(body);
    end = last?.index ?? body.length;
    line += countLines(body.slice(counted, match.index));
    counted = match.index;
    const text = body.slice(match.index + match[0].length, end);
    blocks.push({ text, isWhole: !areClosed || last?.[0][1] === "/", owner, line });
  }
  return blocks;
}

/** The text of CDATA sections as ordinary text. */
function withoutCdata(body: string): string {
  const [before = "", ...sections] = body.split("<![CDATA[");
  const texts = sections.map((section) => {
    const end = section.indexOf("]]>");
    if (end < 0) return section;
    const text = section.slice(0, end).replaceAll("&", "&amp;").replaceAll("<", "&lt;");
    return text + section.slice(end + 3);
  });
  return before + texts.join("");
}

/** How many lines end in the text, blank ones left out. */
function countLines(text: string): number {
  const lastBreak = Math.max(text.lastIndexOf("\n"), text.lastIndexOf("\r"));
  return nonBlankLines(text.slice(0, lastBreak + 1)).length;
}
