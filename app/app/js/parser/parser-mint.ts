/**
 * Reads the exports of the Mint finance service: its CSV file, and the archives in which that file
 * or the larger Intuit data download comes.
 */

import { isRecord, messageOf } from "@quibra/common";
import type { CsvRow } from "../csv/csv-core.ts";
import { leadingNumber, oneLine } from "../lib/text.ts";
import { beginsWithHeader, exportReader, parseExportDate, splitTags } from "./export-reader.ts";
import { StatementError } from "./statement-error.ts";

export type MintZipResult =
  { type: "mint-csv"; text: string } | { type: "intuit-json"; transactions: CsvRow[] } | null;

export function isMint(text: unknown): boolean {
  return beginsWithHeader(text, "original description", "transaction type", "account name");
}

export const parseMint = exportReader({
  header: ["original description", "transaction type"],
  accountColumn: "account name",
  account: "Mint",
  readRow(cell, amount) {
    const size = Math.abs(amount);
    const tags = splitTags(cell("labels"));
    const notes = cell("notes");
    return {
      raw: oneLine(cell("description")),
      amount: cell("transaction type").toLowerCase() === "debit" ? 0 - size : size,
      ...(tags.length > 0 && { tags }),
      ...(notes && { notes }),
    };
  },
});

/**
 * The Mint CSV text of an archive, or the rows of an Intuit data download; null where it holds
 * neither. Rejects with a `StatementError` when the archive is damaged.
 */
export async function extractMintZip(bytes: Uint8Array): Promise<MintZipResult> {
  const entries = findEntries(bytes);
  const lastNamed = (name: RegExp) => entries.findLast((entry) => name.test(entry.name));

  const csv = await readText(bytes, lastNamed(/^transactions\.csv$/));
  if (csv !== null) return { type: "mint-csv", text: csv };

  const parts = entries
    .filter((entry) => /^transactions_users_.*\.txt$/.test(entry.name))
    .toSorted((a, b) => a.name.localeCompare(b.name));
  if (parts.length === 0) return null;
  const transactions: unknown[] = [];
  for (const part of parts) {
    for (const record of await readList(bytes, part)) transactions.push(record);
  }
  const accounts = await readList(bytes, lastNamed(/^accounts_users_.*\.txt$/));
  return { type: "intuit-json", transactions: parseIntuitTransactions(transactions, accounts) };
}

const ACCOUNT_REFERENCE = "urn:account:fdp::accountid:";

export function parseIntuitTransactions(transactions: unknown, accounts: unknown): CsvRow[] {
  const accountNames = new Map<string, string>();
  for (const account of listOf(accounts)) {
    const key = firstText(account, "accountId", "id");
    const name = firstText(account, "nickName", "providerName", "description");
    if (key && name) accountNames.set(key, name);
  }
  const nameOf = (reference: unknown) =>
    typeof reference === "string" && reference.startsWith(ACCOUNT_REFERENCE)
      ? accountNames.get(reference)
      : undefined;

  return listOf(transactions).flatMap((record) => {
    if (!isRecord(record)) return [];
    const stamp = firstText(record, "postedDate", "transactionDate");
    // Anything may follow the day, such as the time zone in "2023-04-12Z".
    const date = parseExportDate(stamp).ok ?? parseExportDate(stamp.slice(0, 10)).ok;
    const amount = leadingNumber(String(record.amount).replaceAll(",", ""));
    const raw = firstText(record, "L10_provider_description", "description", "merchant").trim();
    if (!date || amount === null || !raw) return [];
    const account = listOf(record.associations).map(nameOf).find(Boolean) ?? "Mint";
    return [{ date, raw, amount: amount + 0, balance: 0, account }];
  });
}

function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** The first of the fields that holds a text. */
function firstText(record: unknown, ...fields: string[]): string {
  if (!isRecord(record)) return "";
  const texts = fields.map((field) => record[field]);
  return texts.find((text): text is string => typeof text === "string" && text !== "") ?? "";
}

interface ZipEntry {
  /** The file's name without its folders, in lower case. */
  name: string;
  /** Where its header begins. */
  offset: number;
}

const HEADER_SIZE = 30;
const LONGEST_NAME = 255;

/** Found by their signature, "PK" and the numbers 3 and 4, wherever they stand. */
function findEntries(bytes: Uint8Array): ZipEntry[] {
  const entries: ZipEntry[] = [];
  let offset = bytes.indexOf(0x50);
  while (offset >= 0 && offset + HEADER_SIZE < bytes.length) {
    if (bytes[offset + 1] === 0x4b && bytes[offset + 2] === 3 && bytes[offset + 3] === 4) {
      const end = offset + HEADER_SIZE + headerOf(bytes, offset).nameLength;
      const path = decode(bytes.subarray(Math.max(offset + HEADER_SIZE, end - LONGEST_NAME), end));
      entries.push({ name: path.slice(path.lastIndexOf("/") + 1).toLowerCase(), offset });
    }
    offset = bytes.indexOf(0x50, offset + 1);
  }
  return entries;
}

function headerOf(bytes: Uint8Array, offset: number) {
  const header = new DataView(bytes.buffer, bytes.byteOffset + offset, HEADER_SIZE);
  return {
    hasSizes: (header.getUint16(6, true) & 8) === 0,
    method: header.getUint16(8, true),
    compressedSize: header.getUint32(18, true),
    size: header.getUint32(22, true),
    nameLength: header.getUint16(26, true),
    extraLength: header.getUint16(28, true),
  };
}

const STORED = 0;
const DEFLATED = 8;

/** The entry's text; null where there is no entry, or it is compressed in a way not known here. */
async function readText(bytes: Uint8Array, entry: ZipEntry | undefined): Promise<string | null> {
  if (!entry) return null;
  const header = headerOf(bytes, entry.offset);
  if (header.method !== STORED && header.method !== DEFLATED) return null;
  const length = header.method === STORED ? header.size : header.compressedSize;
  if (length === 0 && !header.hasSizes) {
    throw new StatementError(
      "The archive could not be read: it does not tell the sizes of its files.",
    );
  }
  const start = entry.offset + HEADER_SIZE + header.nameLength + header.extraLength;
  const data = bytes.slice(start, start + length);
  if (header.method === STORED) return decode(data);
  try {
    const inflated = new Blob([data]).stream().pipeThrough(new DecompressionStream("deflate-raw"));
    return await new Response(inflated).text();
  } catch (failure) {
    throw new StatementError(`The archive could not be read: ${entry.name} is damaged.`, {
      cause: failure,
    });
  }
}

/** The records of a JSON file that holds a list. */
async function readList(bytes: Uint8Array, entry: ZipEntry | undefined): Promise<unknown[]> {
  const text = await readText(bytes, entry);
  if (text === null) return [];
  try {
    return listOf(JSON.parse(text));
  } catch (failure) {
    throw new StatementError(
      `The archive could not be read: ${entry?.name}: ${messageOf(failure)}`,
    );
  }
}

function decode(bytes: Uint8Array): string {
  return new TextDecoder().decode(bytes);
}
