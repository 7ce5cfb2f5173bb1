import { messageOf } from "@quibra/common";

/** Each layer of the browser's storage reports a full disk in different words. */
const NO_ROOM = /QuotaExceededError|NO_SPACE|full disk/;

/** Returns the message to show the user when a write has failed. */
export function failureText(error: unknown): string {
  return NO_ROOM.test(String(error)) ? "The disk is full." : messageOf(error);
}
