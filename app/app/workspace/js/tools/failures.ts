import { failureText } from "#js/import/failure-text.ts";
import { showToast } from "#js/ui/toast.ts";

/** Tells the user what has failed, and why. */
export function tellFailure(what: string, error: unknown): void {
  const reason = failureText(error) || "unknown error";
  showToast(`${what}: ${reason}`, { type: "error", duration: 5000 });
}
