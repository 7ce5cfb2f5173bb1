/** The host's log, and the files that the user has chosen in the menu's dialog. */

import type { Channels } from "../channels.ts";
import { readStatementFile } from "../folders/statement-files.ts";
import { readLog, tailOf } from "../lib/log-tail.ts";
import { orFailure } from "../lib/or-failure.ts";

export function register(channels: Channels): void {
  channels.handle("readLogs", (options) =>
    orFailure(() => {
      const { lines, path } = readLog();
      if (!lines) return { lines: [], path };
      return { lines: tailOf(lines, options?.maxLines ?? 500), path, total: lines.length };
    }),
  );
  channels.handle("readFile", (path) => orFailure(() => readStatementFile(path)));
}
