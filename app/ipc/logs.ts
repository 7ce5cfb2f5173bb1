/** The host's log, and the files that the user has chosen in the menu's dialog. */

import type { Channels } from "../channels.ts";
import { readLog, tailOf } from "../log-tail.ts";
import { orFailure } from "../or-failure.ts";
import { readStatementFile } from "../statement-files.ts";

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
