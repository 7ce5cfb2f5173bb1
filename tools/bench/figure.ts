/**
 * What a group of figures is made of. A group is a module in this folder that exports `figures`
 * and has a line in `groups.ts`. It runs in the browser, and every measurement gets a new page.
 */

export interface Figure extends FigureFacts {
  /** Does the work once and returns what it took. Throws if the work came out wrong. */
  measure(): number | Promise<number>;
  yardstick: Yardstick;
}

export interface FigureFacts {
  /** What is measured. `npm run bench -- WORD` selects by this text. */
  work: string;
  /** How many times the yardstick the work may take. Without a goal, the figure is only printed. */
  goal?: number;
  /** Milliseconds by default. */
  unit?: "ms" | "µs" | "MB";
  /** Seven by default. Use fewer where a round takes long. */
  rounds?: number;
  /**
   * The database that the page finds:
   * - `memory`, the default, starts empty and belongs to this figure.
   * - `scratch` lies on disk and holds whatever earlier figures left. Use it to measure writing.
   * - `large` lies on disk and holds the rows of `large-store.ts`. It is seeded once for all
   *   figures, so they must only read it.
   * - `household` is like `large`, with the ten years of `household-store.ts`.
   */
  store?: "memory" | "scratch" | "large" | "household";
  yardstick: { name: string };
}

export interface Yardstick {
  name: string;
  measure(): number | Promise<number>;
}

/** The longest wait that still feels like none. */
export const AN_INSTANT: Yardstick = { name: "an instant", measure: () => 100 };
