import { showToast } from "./toast.ts";

/** Returns whether the text was copied. Shows an error toast if it was not. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch (error) {
    console.error("[clipboard] copy failed", error);
    showToast("Copy failed", { type: "error" });
    return false;
  }
}
