/** The form of the help articles in `faq/index.json`, and the sections that they are listed in. */

import { isRecord } from "@quibra/common";

export interface FaqEntry {
  id: string;
  title: string;
  /** The id of one of the `SECTIONS`. */
  section: string;
  /** More words that a search finds the article by. */
  tags: string[];
  /** The version of the application that introduced the article. */
  version_added: string;
  /** Markdown. */
  body: string;
}

export const SECTIONS = [
  { id: "getting-started", label: "Getting Started" },
  { id: "transactions", label: "Transactions" },
  { id: "categories", label: "Categories" },
  { id: "accounts", label: "Accounts" },
  { id: "bank-connect", label: "Bank Connect" },
  { id: "charts", label: "Charts & Reports" },
  { id: "privacy", label: "Privacy & Data" },
  { id: "troubleshooting", label: "Troubleshooting" },
] as const;

/** Rejects if the file cannot be fetched or holds no list. A missing field counts as empty. */
export async function fetchFaq(): Promise<FaqEntry[]> {
  const content: unknown = await (await fetch("./faq/index.json")).json();
  if (!Array.isArray(content)) throw new Error("The help file holds no list of articles");
  return content.filter(isRecord).map((entry) => ({
    id: String(entry.id ?? ""),
    title: String(entry.title ?? ""),
    section: String(entry.section ?? ""),
    tags: Array.isArray(entry.tags) ? entry.tags.map(String) : [],
    version_added: String(entry.version_added ?? ""),
    body: String(entry.body ?? ""),
  }));
}
