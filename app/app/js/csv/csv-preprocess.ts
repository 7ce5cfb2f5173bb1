/** The first stage: the text without marks that are no part of it. */

import { stripBOM } from "../lib/text.ts";
import type { ParserContext } from "./parser-context.ts";

export { stripBOM };

export function run(ctx: ParserContext): void {
  ctx.phase = "preprocess";
  ctx.source = stripBOM(ctx.source);
}
