import { messageOf } from "@quibra/common";

/** How the browser's storage says it, each time in the words of another of its layers. */
const NO_ROOM = /QuotaExceededError|NO_SPACE|full disk/;

/** What to tell the user of something that could not be stored. */
export function failureText(error: unknown): string {
  return NO_ROOM.test(String(error)) ? "The disk is full." : messageOf(error);
}
