export {
  createLogCore,
  type EntryLevel,
  LEVELS,
  type LevelName,
  type LogEntry,
  type Logger,
  plainConsole,
} from "./core.ts";
export {
  clearLogBuffer,
  createLogger,
  exportLogs,
  getLogBuffer,
  getLogLevel,
  setLogBackend,
  setLogLevel,
} from "./page.ts";
export { plainData } from "./plain-data.ts";
