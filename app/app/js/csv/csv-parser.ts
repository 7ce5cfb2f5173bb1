/** The one parser for bank CSV files of any layout. It is told nothing about the bank. */

import { DEFAULT_ROLE_PATTERNS } from "./csv-core.ts";
import * as postscan from "./csv-postscan.ts";
import * as preprocess from "./csv-preprocess.ts";
import * as prescan from "./csv-prescan.ts";
import type { CsvSpec } from "./csv-spec.ts";
import { mergeWithDefaults } from "./csv-spec.ts";
import { defaultStrategies, type RowStrategy, StrategyExecutor } from "./csv-strategies/index.ts";
import { type CsvResult, ParserContext } from "./parser-context.ts";

export class CsvParser {
  readonly spec: CsvSpec;
  readonly strategies: readonly RowStrategy[];

  constructor(spec?: Partial<CsvSpec>) {
    this.spec = mergeWithDefaults(spec);
    // The order counts, because the first strategy that handles a line ends the search.
    this.strategies = this.spec.strategies ?? defaultStrategies();
  }

  /** Never throws: a file that cannot be read gives a result with `fatal`. */
  parse(csvText: string): CsvResult {
    const result = this.read(csvText, "exact");
    // A caller's own patterns are the only ones that count.
    if (result.transactions.length > 0 || this.spec.roles !== DEFAULT_ROLE_PATTERNS) return result;
    const retried = this.read(csvText, "loose");
    // When the loose pass finds no rows either, the exact pass's result stands, with its own
    // diagnostics.
    return retried.transactions.length > 0 ? retried : result;
  }

  private read(csvText: string, matching: prescan.HeaderMatching): CsvResult {
    // Each pass needs a fresh context, since the stages write their findings into it.
    const ctx = new ParserContext(csvText, this.spec);
    preprocess.run(ctx);
    prescan.run(ctx, matching);
    // After a fatal prescan the header and data lines were never set, so there is nothing to walk.
    if (!ctx.fatal) {
      this.readRows(ctx);
      postscan.run(ctx);
    }
    return ctx.finalize();
  }

  private readRows(ctx: ParserContext): void {
    ctx.phase = "rows";
    const { dataLines, dataCells, dataStartIdx } = ctx;
    let cursor = 0;
    ctx._peekNextLine = (ahead = 1) => dataLines[cursor + ahead];
    // Shares `cursor` with the loop: a row at 4 that takes two more lines leaves it at 6, and the
    // loop goes on at 7. Past the end it stays put.
    ctx._consumeNextLine = () => {
      const line = dataLines[cursor + 1];
      if (line !== undefined) cursor += 1;
      return line;
    };
    for (; cursor < dataLines.length; cursor += 1) {
      // Counts from zero in prescan's list of lines: with the header at 0, the first data line is
      // 1.
      ctx.lineNum = dataStartIdx + cursor;
      ctx.advanceLine(dataLines[cursor] ?? "");
      ctx.tokenized = dataCells[cursor];
      StrategyExecutor.run(this.strategies, ctx);
    }
  }
}

/**
 * Sets no role patterns, so the loose retry stays open.
 */
export function parseCSV(csvText: string, accountName?: string): CsvResult {
  return new CsvParser({ accountName: accountName ?? null }).parse(csvText);
}
