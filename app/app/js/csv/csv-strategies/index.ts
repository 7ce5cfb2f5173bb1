/** Decides what becomes of a data line: a row, a dropped line with its reason, or a part of the row before. */

import { messageOf } from "@quibra/common";
import type { ParserContext } from "../parser-context.ts";
import {
  BrokenEscapeJoinStrategy,
  CleanRowStrategy,
  ContinuationRowStrategy,
  EmptyRowStrategy,
  ReHeaderResetStrategy,
  SummaryRowStrategy,
  TrailingTotalsDropStrategy,
  UnescapedQuotesRepackStrategy,
} from "./row-strategies.ts";

export * from "./row-strategies.ts";

/** One kind of line. Strategies hold no state of their own. */
export interface RowStrategy {
  id: string;
  applies(ctx: ParserContext): boolean;
  /** Returns "handled", or throws an error that says why it could not; it has changed nothing then. */
  apply(ctx: ParserContext): unknown;
}

/** In the order in which they are tried. */
export function defaultStrategies(): RowStrategy[] {
  return [
    EmptyRowStrategy,
    ReHeaderResetStrategy,
    SummaryRowStrategy,
    CleanRowStrategy,
    ContinuationRowStrategy,
    UnescapedQuotesRepackStrategy,
    BrokenEscapeJoinStrategy,
    TrailingTotalsDropStrategy,
  ];
}

export const StrategyExecutor = {
  /** Hands the current line to the first strategy that claims it and can handle it. */
  run(strategies: readonly RowStrategy[], ctx: ParserContext): void {
    for (const strategy of strategies) {
      let code = "strategy-applies-threw";
      try {
        if (!strategy.applies(ctx)) continue;
        code = "strategy-apply-threw";
        if (strategy.apply(ctx) === "handled") return;
      } catch (failure) {
        const details = {
          strategy: strategy.id,
          lineNum: ctx.lineNum,
          message: messageOf(failure),
        };
        ctx.addDiagnostic({ level: "trace", code, ...details });
      }
    }
    ctx.dropRow("unhandled");
  },
};
