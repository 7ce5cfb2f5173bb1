/** What the two sides of `npm run crash` agree on. */

export const WORKS = ["import", "restore", "rename"] as const;

export type Work = (typeof WORKS)[number];

/** What the page can be asked. */
export interface CrashPage {
  /** Stores what is there before each round. */
  fill(rows: number): Promise<void>;
  /** Does the work, with so many rows in the statement or the backup. */
  perform(work: Work, rows: number): Promise<void>;
  /** Fails while the mark of a restore stands. */
  look(): Promise<Sight>;
}

export interface Sight {
  rows: number;
  /** Equal only for equal records in equal indexes. */
  fingerprint: string;
  /** Whether a restore's safety copy is still there. */
  leftovers: boolean;
}
