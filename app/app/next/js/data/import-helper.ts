/** Turns the text of statement files into stored transactions. Statements are still to come. */

export interface DemoResult {
  transactions: number;
  accounts: number;
}

/** Replaces all stored data with the sample household. */
export async function loadDemoDataset(): Promise<DemoResult> {
  throw new Error("This build holds no sample household");
}
