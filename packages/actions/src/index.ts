export {
  type ActionEntry,
  type ActionLogger,
  type ActionProps,
  type ActionSink,
  actionLog,
} from "./action-log.ts";
export { ActionType } from "./action-types.ts";
