/** The one module through which the rest of the page reaches stored data. */

export * from "./store/index.ts";
