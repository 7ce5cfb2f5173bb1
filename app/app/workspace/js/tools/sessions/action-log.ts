/** Records in the action log what the user does with expense sessions. */

import type { ActionProps, ActionType, actionLog } from "@quibra/actions";

type Log = Pick<typeof actionLog, "record">;
type Types = typeof ActionType;

let recorder: { log: Log; types: Types } | undefined;

/** Nothing is recorded before this is called. */
export function initSessionActionLog(log: Log, types: Types): void {
  recorder = { log, types };
}

export function record(type: keyof Types, props: ActionProps): void {
  recorder?.log.record(recorder.types[type], props);
}
