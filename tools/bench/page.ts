/** The page's side of `npm run bench`: it loads one group of figures and measures on request. */

import type { Figure, FigureFacts } from "./figure.ts";

declare global {
  /** The functions of `descriptions.ts`, which the runner provides. */
  function descriptions(count: number): Promise<string[]>;
  function newDescriptions(count: number): Promise<string[]>;
}

let figures: Figure[] = [];

Object.assign(globalThis, {
  async loadGroup(file: string): Promise<FigureFacts[]> {
    ({ figures } = await import(/* @vite-ignore */ `/tools/bench/${file}`));
    return figures.map(({ measure: _, yardstick: { name }, ...facts }) => ({
      ...facts,
      yardstick: { name },
    }));
  },
  measureWork: (index: number) => figures[index]?.measure(),
  measureYardstick: (index: number) => figures[index]?.yardstick.measure(),
  seedLargeStore: async () => (await import("./large-store.ts")).seedLargeStore(),
  seedHousehold: async () => (await import("./household-store.ts")).seedHousehold(),
  openLargeStore: async () => (await import("./large-store.ts")).openLargeStore(),
});
