/** Tells the user about an action of theirs that has failed. */

import { failureText } from "#js/import/failure-text.ts";
import { showToast } from "#js/ui/toast.ts";

/** `action` completes the sentence "Couldn't …". */
export function showFailure(action: string, error: unknown): void {
  showToast(`Couldn't ${action}: ${failureText(error)}`, { type: "error" });
}
