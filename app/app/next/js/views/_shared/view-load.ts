/** Loads a view's data: says that it is loading, reports a failure, and ends with the view. */

import { failureText } from "#js/import/failure-text.ts";
import { h } from "#js/lib/dom.ts";
import { showToast } from "#js/ui/toast.ts";

export interface ViewLoadOptions<Data> {
  /** Names the view in the log. */
  name: string;
  loadingText?: string;
  /** Precedes the reason when the data cannot be read. */
  failureLead?: string;
  read(): Promise<Data>;
  /** Replaces the contents of the body. It runs after the first load and after every reload. */
  show(data: Data): void;
  /** Handles a failed reload, in place of the usual log entry and toast. */
  onReloadFailure?(error: unknown): void;
}

export interface ViewLoad {
  /** Reads the data again and leaves the old screen in place meanwhile. Never rejects. */
  reload(): Promise<void>;
  unmount(): void;
  /** Aborts when the view is unmounted. */
  signal: AbortSignal;
}

/** Starts the first load at once. Of overlapping loads, only the one that began last is shown. */
export function loadView<Data>(body: HTMLElement, options: ViewLoadOptions<Data>): ViewLoad {
  const { name, loadingText = "Loading…", failureLead = "Failed to load: " } = options;
  const life = new AbortController();
  let latest = 0;
  let isShown = false;

  async function reload(): Promise<void> {
    const load = ++latest;
    const isCurrent = () => load === latest && !life.signal.aborted;
    try {
      const data = await options.read();
      if (!isCurrent()) return;
      options.show(data);
      isShown = true;
    } catch (error) {
      if (isShown && options.onReloadFailure) return options.onReloadFailure(error);
      console.error(`[${name}] load failed`, error);
      if (isCurrent()) showFailure(failureLead + failureText(error));
    }
  }

  function showFailure(message: string): void {
    // A screen that is already there may hold unsaved input, so it stays.
    if (isShown) showToast(message, { type: "error" });
    else body.replaceChildren(h("p", { class: "view-error", role: "alert" }, message));
  }

  body.replaceChildren(h("p", { class: "view-loading", role: "status" }, loadingText));
  void reload();
  return { reload, unmount: () => life.abort(), signal: life.signal };
}
