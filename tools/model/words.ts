/** The word lists that the model learns from, in `words/`. */

import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { MERCHANTS } from "@quibra/sieve";
import { type Labels, toModelLabels } from "./labels.ts";

const FOLDER = join(import.meta.dirname, "words");

export interface Entry {
  labels: Labels;
  /** Ways in which banks write it. */
  spellings: string[];
  /** Most households meet it. */
  isWellKnown?: boolean;
}

/** What a bank or a card service makes of a merchant's name. */
export interface Form {
  /** Of a hundred purchases, how many look like one of these. */
  share: number;
  /** Whose purchases these are: a category or "Category / Subcategory" and its part. None: anyone's. */
  kinds: ReadonlyMap<string, number>;
  templates: { weight: number; text: string }[];
}

export interface Words {
  /** Merchants by their names. */
  brands: Entry[];
  /** What small businesses are called, with placeholders. */
  trades: Entry[];
  /** Whole lines that are no purchase, with placeholders. */
  lines: Entry[];
  forms: Form[];
  /** What the placeholders stand for. */
  names: ReadonlyMap<string, string[]>;
}

export function readWords(): Words {
  // Payments to banks and people are lines of their own.
  const merchants = MERCHANTS.filter(({ cat }) => cat !== "Banking Fees" && cat !== "Transfer");
  const table = merchants.map(({ p, cat, sub }) => ({
    labels: toModelLabels({ type: "MERCHANT_PURCHASE", cat, sub }),
    spellings: [p.trim().toUpperCase()],
  }));
  const lists = readdirSync(FOLDER).filter((file) => file.startsWith("brands-"));
  return {
    brands: [...table, ...lists.flatMap(readEntries)],
    trades: readEntries("trades.txt"),
    lines: readEntries("lines.txt"),
    forms: [...readSections("forms.txt")].map(([heading, lines]) => toForm(heading, lines)),
    names: readSections("names.txt"),
  };
}

/**
 * A section is headed "Category / Subcategory", and "TYPE: …" where it is no purchase. What stands
 * above the line "---" is well known.
 */
function readEntries(file: string): Entry[] {
  return [...readSections(file)].flatMap(([heading, lines]) => {
    const [, type = "MERCHANT_PURCHASE", cat, sub] =
      /^(?:([A-Z_]+): )?(.+?) \/ (.+)$/.exec(heading) ?? [];
    if (!cat || !sub) throw new Error(`${file}: "${heading}" names no category`);
    const labels = { type, cat, sub };
    const others = lines.indexOf("---");
    return lines
      .map((line, i) => ({ labels, spellings: line.split(" | "), isWellKnown: i < others }))
      .filter((_, i) => i !== others);
  });
}

/** Headed "name | share | kind part, kind part"; each line has its weight first. */
function toForm(heading: string, lines: string[]): Form {
  const [, share, kinds = ""] = heading.split(" | ");
  return {
    share: Number(share),
    kinds: new Map(kinds ? kinds.split(", ").map((kind) => splitNumber(kind, "last")) : []),
    templates: lines.map((line) => {
      const [text, weight] = splitNumber(line, "first");
      return { text, weight };
    }),
  };
}

function splitNumber(line: string, place: "first" | "last"): [text: string, number: number] {
  const blank = place === "first" ? line.indexOf(" ") : line.lastIndexOf(" ");
  const [before, after] = [line.slice(0, blank), line.slice(blank + 1)];
  return place === "first" ? [after, Number(before)] : [before, Number(after)];
}

function readSections(file: string): Map<string, string[]> {
  const sections = new Map<string, string[]>();
  let lines: string[] = [];
  for (const line of readFileSync(join(FOLDER, file), "utf8").split("\n")) {
    if (line.startsWith("# ")) {
      const heading = line.slice(2).trim();
      lines = sections.get(heading) ?? [];
      sections.set(heading, lines);
    } else if (line.trim()) {
      lines.push(line.trim());
    }
  }
  return sections;
}
