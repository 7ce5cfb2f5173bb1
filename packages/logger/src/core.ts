/** The rules that every logger of the application follows; where entries are kept is up to the caller. */

export const LEVELS = { debug: 0, info: 1, warn: 2, error: 3 } as const;

export type LevelName = keyof typeof LEVELS;
export type EntryLevel = Uppercase<LevelName>;

export interface LogEntry {
  /** ISO-8601 UTC with milliseconds. */
  ts: string;
  level: EntryLevel;
  scope: string;
  msg: string;
  /** Absent when the caller passed none; null stays null. */
  data?: unknown;
}

export interface Logger {
  debug(msg: string, data?: unknown): void;
  info(msg: string, data?: unknown): void;
  warn(msg: string, data?: unknown): void;
  error(msg: string, data?: unknown): void;
  /** A logger whose scope is this one's, a colon and `subScope`. */
  child(subScope: string): Logger;
}

export interface LogCore {
  createLogger(scope: string): Logger;
  /** Sets what the console shows; a name that is no level changes nothing. */
  setLogLevel(name: string): void;
  getLogLevel(): LevelName;
}

/**
 * The console as it was when this module loaded. The page wraps the console to
 * store what is printed there; a logger that printed through the wrapped one
 * would have each of its entries stored twice.
 */
export const plainConsole = {
  log: console.log.bind(console),
  warn: console.warn.bind(console),
  error: console.error.bind(console),
};

/** The level of that name in any letter case, if there is one. */
export function levelNamed(name: string): LevelName | undefined {
  const lower = name.toLowerCase();
  return Object.hasOwn(LEVELS, lower) ? (lower as LevelName) : undefined;
}

/** `keep` gets every entry, whatever the console's level. */
export function createLogCore(keep: (entry: LogEntry) => void): LogCore {
  let threshold: LevelName = "info";

  function emit(level: LevelName, scope: string, msg: string, data: unknown): void {
    const entry: LogEntry = {
      ts: new Date().toISOString(),
      level: level.toUpperCase() as EntryLevel,
      scope,
      msg,
    };
    if (data !== undefined) entry.data = data;
    keep(entry);
    if (LEVELS[level] < LEVELS[threshold]) return;
    const method = level === "error" || level === "warn" ? level : "log";
    plainConsole[method](`[${scope}]`, msg, ...(data === undefined ? [] : [data]));
  }

  function createLogger(scope: string): Logger {
    return {
      debug: (msg, data) => emit("debug", scope, msg, data),
      info: (msg, data) => emit("info", scope, msg, data),
      warn: (msg, data) => emit("warn", scope, msg, data),
      error: (msg, data) => emit("error", scope, msg, data),
      child: (subScope) => createLogger(`${scope}:${subScope}`),
    };
  }

  return {
    createLogger,
    setLogLevel(name) {
      threshold = levelNamed(name) ?? threshold;
    },
    getLogLevel: () => threshold,
  };
}
