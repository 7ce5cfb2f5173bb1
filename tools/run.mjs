// @ts-check
/**
 * Runs one of the project's commands, after installing what it needs and this
 * machine lacks: `node tools/run.mjs start`. Plain JavaScript, because on a new
 * machine nothing else runs yet.
 */

import { setUp } from "./setup.mjs";

const [command = "", ...args] = process.argv.slice(2);

try {
  await setUp();
  const { register } = await import("tsx/esm/api");
  register();
  const { default: run } = await import(`./${command}.ts`);
  await run(args);
} catch (error) {
  const { message, stack } = /** @type {Error} */ (error);
  // What the user can mend is told in a sentence; anything else is a fault of ours.
  console.error(error instanceof Error && error.name === "SetupError" ? message : stack);
  process.exitCode = 1;
}
