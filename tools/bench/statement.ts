import Papa from "papaparse";
import { below, seeded } from "#js/lib/random.ts";
import { time } from "./time.ts";

/** The size of a large statement. */
export const ROWS = 100_000;

/** Times PapaParse splitting a large statement, as a yardstick for work on as many rows. */
export function splitStatement(): Promise<number> {
  const text = statementOf(ROWS);
  return time(() => Papa.parse(text));
}

/** A card statement of so many rows, newest first, the same at every run. Its payees may be given. */
export function statementOf(rows: number, descriptions?: readonly string[]): string {
  const lines = ["Transaction Date,Post Date,Description,Category,Type,Amount,Memo"];
  const random = seeded(1);
  for (let row = 0; row < rows; row += 1) {
    const day = new Date(Date.UTC(2026, 0, 1) - Math.floor(row / 50) * 86_400_000);
    const [year, month, date] = day.toISOString().slice(0, 10).split("-");
    const given = descriptions && `"${descriptions[row]?.replaceAll('"', '""')}"`;
    const shop = given ?? `SQ *MERCHANT ${below(random, 5000)} OAKLAND CA`;
    const amount = (-(below(random, 9000) + 100) / 100).toFixed(2);
    const when = `${month}/${date}/${year}`;
    lines.push(`${when},${when},${shop},Food & Drink,Sale,${amount},`);
  }
  return `${lines.join("\r\n")}\r\n`;
}
