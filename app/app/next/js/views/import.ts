/** Brings one statement in by hand: pick or drop it, look at its rows, name its account, import. */

import { messageOf, readStatementText } from "@quibra/common";
import { failureText } from "#js/import/failure-text.ts";
import { withContent } from "#js/import/host-file.ts";
import { importText } from "#js/import/import-text.ts";
import { DEMO_QUESTION, loadDemoDataset } from "#js/import/restore.ts";
import { button, h } from "#js/lib/dom.ts";
import { tabStops } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { withoutExtension } from "#js/lib/text.ts";
import { textButton } from "#js/ui/controls.ts";
import { describeImport } from "../data/import-notices.ts";
import { takeDroppedFiles } from "../file-drop.ts";
import type { ViewContext, ViewHandle } from "../view.ts";
import { createFolderPanel } from "./import/folder-panel.ts";
import style from "./import/import.css?inline";
import { createMessageLine } from "./import/message-line.ts";
import { createStatementForm } from "./import/statement-form.ts";

/** Long enough to see that it went well. */
const MOVE_ON_MS = 400;

export function mount(host: HTMLElement, ctx: ViewContext): ViewHandle {
  addStyleOnce("quib-import-view-styles-v1", style);
  let isMounted = true;
  // The pending move to the transactions. A new load, a cancel, a later move and unmounting each
  // clear it.
  let movingOn: ReturnType<typeof setTimeout> | undefined;
  /** Counts the files asked for, so that a slow one cannot take the place of a later one. */
  let loads = 0;
  /** Whether the file in the form is the one that is being imported. */
  let isFormTaken = false;

  const status = createMessageLine("import__status");
  const importButton = textButton("Import", "primary", { onclick: importLoaded });
  const cancelButton = textButton("Cancel", "ghost", { onclick: cancel });
  const demoButton = textButton("Load demo data", "ghost", { onclick: loadDemo });
  const actions = h("div", { class: "import__actions", hidden: true }, cancelButton, importButton);
  const form = createStatementForm();
  const dropZone = createDropZone(loadFile);
  const folders = createFolderPanel(loadWatchedFile);
  const demoHint = h("span", {}, "Varnel-family sample dataset — replaces current data");
  const demoRow = h("div", { class: "import__demo" }, demoButton, demoHint);
  const blocks = [dropZone, demoRow, form.el, status.el, actions, folders.el];
  drawIcons(host.appendChild(h("div", { class: "import" }, ...blocks)));
  void folders.refresh();
  const stopTakingFiles = takeDroppedFiles(loadFile);

  // Gives the new load its number, and calls off a pending move so that the user is not taken away
  // from the next file. A read remembers its number: if it holds 1 while `loads` is already 2, its
  // result is dropped.
  function nextLoad(): number {
    clearTimeout(movingOn);
    return ++loads;
  }

  function begin(fileName: string, account: string): void {
    // Tells an import still under way that the form now belongs to another file, which it must not
    // reset.
    isFormTaken = false;
    form.begin(fileName, account);
    actions.hidden = false;
  }

  async function loadFile(file: File): Promise<void> {
    const load = nextLoad();
    // Runs before the reading, so the rows of the file before are gone while this one is still on
    // its way.
    begin(file.name, withoutExtension(file.name));
    try {
      const bytes = new Uint8Array(await file.arrayBuffer());
      if (load === loads) form.show(readStatementText(bytes));
    } catch (error) {
      if (load === loads) form.fail(error);
    }
  }

  // Unlike `loadFile`, this leaves the form alone until the content has arrived. A failed read is
  // told in the status line, and a file that was already in the form stays there.
  async function loadWatchedFile(path: string, account: string): Promise<void> {
    const load = nextLoad();
    try {
      const file = withContent(await globalThis.quib?.folders?.importFile?.(path));
      if (load !== loads) return;
      if ("error" in file) {
        status.fail(`Read failed: ${file.error}`);
        return;
      }
      // An empty `account` gives way to the file's name, as for a file picked by hand.
      begin(file.name, account || withoutExtension(file.name));
      form.show(file.content);
      dropZone.scrollIntoView({ block: "start" });
    } catch (error) {
      if (load === loads) status.fail(`Folder read failed: ${messageOf(error)}`);
    }
  }

  function reset(): void {
    form.reset();
    actions.hidden = true;
    status.say();
    // The button just pressed is hidden together with `actions`, so the focus needs a new place.
    tabStops(dropZone)[0]?.focus({ preventScroll: true });
  }

  /** An import cannot be called off, and must not look as if it had been. */
  function cancel(): void {
    if (isFormTaken) return;
    // No file follows here. The new number only makes a read that is still under way come to
    // nothing.
    nextLoad();
    reset();
  }

  async function importLoaded(): Promise<void> {
    const statement = form.read();
    if (!statement) return;
    // Set before the first `await`, so that a Cancel right after the press already finds it. The
    // text and account were read above, and later typing does not change them.
    isFormTaken = true;
    try {
      await whileWorking(importButton, "Importing…", async () => {
        const result = await importText(statement.text, statement.account);
        // If another file was loaded meanwhile, it stays in the form.
        if (isFormTaken) reset();
        // Must follow `reset`, which empties the status line.
        status.say(describeImport(result));
        // Awaited within `whileWorking`, so the button stays disabled until the folder list has
        // been drawn anew.
        await folders.refresh();
        // With only duplicates or skipped rows there is nothing new to look at, so the user stays
        // and reads the message.
        if (result.added > 0) showTransactions();
      });
    } catch (error) {
      console.error("[import] failed", error);
      status.fail(`Import failed: ${failureText(error)}`);
    }
    // Also reached after a failure, when the file is still in the form and Cancel has to work
    // again.
    isFormTaken = false;
  }

  async function loadDemo(): Promise<void> {
    if (!confirm(DEMO_QUESTION)) return;
    status.say();
    try {
      const { transactions, accounts } = await whileWorking(
        demoButton,
        "Loading…",
        loadDemoDataset,
      );
      status.say(`Demo loaded · ${transactions} tx · ${accounts} accounts`);
      showTransactions();
    } catch (error) {
      console.error("[import] demo load failed", error);
      status.fail(`Demo load failed: ${failureText(error)}`);
    }
  }

  /** Whoever has gone elsewhere meanwhile, or on to the next file, stays there. */
  function showTransactions(): void {
    clearTimeout(movingOn);
    // The form is checked when the timer fires, not when it is set, so a file opened within those
    // 400 ms keeps the user here. After unmounting, the view then on show is asked to refresh
    // instead, where the context offers that.
    if (!isMounted) ctx.refresh?.();
    else movingOn = setTimeout(() => form.isOpen() || ctx.navigate("transactions"), MOVE_ON_MS);
  }

  return {
    // A message in the status line counts as busy too, so a result still on show keeps this true
    // after the work has ended.
    isBusy: () => form.isOpen() || demoButton.disabled || !status.isEmpty(),
    unmount() {
      // An import or demo load that is still running goes on after this, and looks at the flag
      // when it ends.
      isMounted = false;
      clearTimeout(movingOn);
      stopTakingFiles();
      host.replaceChildren();
    },
  };
}

/** It only shows the drag: the shell takes a file wherever in the window it is dropped. */
function createDropZone(onFile: (file: File) => void): HTMLElement {
  const picker = h("input", { type: "file", accept: ".csv,.ofx,.qfx", hidden: true });
  picker.addEventListener("change", () => {
    // The file has to be taken out first, since clearing the value empties `picker.files`.
    const [file] = picker.files ?? [];
    // Else picking the same file again would be no change.
    picker.value = "";
    if (file) onFile(file);
  });
  // `zone` is declared only below, which works because the inner function does not run before a
  // drag event.
  const highlight = (isOver: boolean) => () => zone.classList.toggle("is-over", isOver);
  const zone: HTMLElement = button(
    {
      class: "quib-drop-zone import__drop",
      onclick: () => picker.click(),
      ondragover: highlight(true),
      ondragleave: highlight(false),
      ondrop: highlight(false),
    },
    icon("file-up"),
    h("b", {}, "Drop a file here or click to pick one"),
    h("span", {}, "CSV (Chase, BofA, generic), OFX/QFX, Mint/Monarch"),
  );
  // The picker sits beside the button, not in it. Otherwise the click made by `picker.click()`
  // would bubble up to the handler that made it.
  return h("div", { class: "import__zone" }, zone, picker);
}

/**
 * Disabling the button keeps a second press from starting the same work twice. Label and state
 * come back after a failure as well, and the error goes on to the caller.
 */
async function whileWorking<T>(
  own: HTMLButtonElement,
  label: string,
  work: () => Promise<T>,
): Promise<T> {
  const usual = own.textContent;
  Object.assign(own, { disabled: true, textContent: label });
  try {
    return await work();
  } finally {
    Object.assign(own, { disabled: false, textContent: usual });
  }
}
