/**
 * The part of the folder manager that shows one account folder: what the user says of the account,
 * and the statements that can be imported.
 */

import {
  type AccountSidecar,
  createQueue,
  type ImportFileInfo,
  type ImportSubfolder,
  messageOf,
} from "@quibra/common";
import { accountOfFolder, parseSidecar } from "#js/import/folder-account.ts";
import { button, h, setChildren } from "#js/lib/dom.ts";
import { fmtRelDate, fmtSize } from "#js/lib/file-facts.ts";
import { hasFocusWithin, tabStops } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { named } from "#js/ui/icon-btn.ts";
import { tellFailure } from "../actions/auto-import.ts";
import { loadData } from "../actions/load.ts";
import { press } from "../kit/press.ts";
import { addNotification } from "../state/notices.ts";
import { importFolderFile } from "./folders-import.ts";

export const ACCOUNT_TYPES: ReadonlyMap<string, string> = new Map([
  ["", "— Not set —"],
  ["checking", "Checking"],
  ["savings", "Savings"],
  ["money_market", "Money Market"],
  ["credit_card", "Credit Card"],
  ["brokerage", "Brokerage"],
  ["retirement_401k", "401(k)"],
  ["retirement_ira", "IRA"],
  ["crypto", "Crypto"],
  ["real_estate", "Real Estate"],
  ["business_checking", "Business Checking"],
  ["business_equity", "Business Equity"],
  ["other", "Other"],
]);

interface ListedFile {
  info: ImportFileInfo;
  importBtn: HTMLButtonElement;
}

interface Detail {
  folder: ImportSubfolder;
  /** Returns what the fields say. */
  read(): AccountSidecar;
  onSaved(): void;
  importAllBtn: HTMLButtonElement;
  fileList: HTMLElement;
  files: readonly ListedFile[];
  isImportingAll: boolean;
}

export const folderMgrDetail = h("section", {
  id: "folderMgrDetail",
  "aria-labelledby": "fmDetailTitle",
  tabindex: -1,
  hidden: true,
});

let shown: Detail | undefined;

/** An import that is started right after an edit waits here until the edit has been written. */
const sidecarsInTurn = createQueue();

/** What is still being written. The folder's next edit must build on it. */
const unwritten = new WeakMap<ImportSubfolder, AccountSidecar>();

/** `onSaved` is called whenever the folder has a new sidecar. */
export async function showDetail(folder: ImportSubfolder, onSaved: () => void): Promise<void> {
  const detail = buildDetail(folder, onSaved);
  shown = detail;
  folderMgrDetail.hidden = false;
  folderMgrDetail.focus({ preventScroll: true });

  const answer = await globalThis.quib?.folders?.files?.(folder.path).catch(() => undefined);
  // By now another folder may be shown.
  if (shown !== detail) return;
  detail.files = Array.isArray(answer) ? answer.map(listedFile) : [];
  detail.importAllBtn.disabled = detail.files.length === 0;
  const lines = detail.files.map(fileLine);
  setChildren(detail.fileList, ...(lines.length > 0 ? lines : [note("No importable files")]));
  drawIcons(detail.fileList);
}

export function hideDetail(): void {
  const { activeElement } = document;
  // Leaving an edited field saves it.
  if (activeElement instanceof HTMLElement && folderMgrDetail.contains(activeElement)) {
    activeElement.blur();
  }
  shown = undefined;
  folderMgrDetail.hidden = true;
}

/** Writes what the fields say of the account into its folder. */
export async function _fmSaveMeta(): Promise<void> {
  if (!shown) return;
  const { folder, read, onSaved } = shown;
  const sidecar = read();
  unwritten.set(folder, sidecar);
  await sidecarsInTurn(async () => {
    const answer = await globalThis.quib?.folders
      ?.metaWrite?.(folder.path, sidecar)
      .catch((error) => ({ error: messageOf(error) }));
    if (unwritten.get(folder) === sidecar) unwritten.delete(folder);
    if (answer && "error" in answer) {
      const title = `Not saved: ${accountOfFolder(folder)}`;
      addNotification({ severity: "error", title, body: answer.error });
      return;
    }
    folder.meta = sidecar;
    onSaved();
  });
}

/** The index is that of the file in the list that is shown. */
export async function _fmImportFile(index: number): Promise<void> {
  const file = shown?.files[index];
  if (!shown || !file) return;
  // The import may have to wait for an edit, and a second press must not start another.
  showState(file.importBtn, "Importing…");
  await importFiles([file], shown.folder);
}

export async function _fmImportAll(): Promise<void> {
  if (!shown || shown.isImportingAll) return;
  const detail = shown;
  detail.isImportingAll = true;
  await importFiles(detail.files, detail.folder).finally(() => {
    detail.isImportingAll = false;
  });
}

/** Imports the files one after the other. Those that fail do not stop the others. */
async function importFiles(files: readonly ListedFile[], folder: ImportSubfolder): Promise<void> {
  const account = await sidecarsInTurn(async () => ({
    ...parseSidecar(folder.meta),
    accountName: accountOfFolder(folder),
  }));
  for (const file of files) await importOne(file, account);
}

async function importOne({ info, importBtn }: ListedFile, account: AccountSidecar): Promise<void> {
  showState(importBtn, "Importing…");
  let added: number;
  try {
    added = await importFolderFile(info, account);
  } catch (error) {
    showState(importBtn, "Retry", "is-failed");
    tellFailure(`Import failed: ${info.name}`, error);
    return;
  }
  showState(importBtn, added > 0 ? `✓ ${added}` : "✓ Done", "is-done");
  if (added > 0) await loadData();
}

function showState(importBtn: HTMLButtonElement, text: string, state?: "is-done" | "is-failed") {
  const hadFocus = hasFocusWithin(importBtn);
  importBtn.textContent = text;
  importBtn.classList.toggle("is-done", state === "is-done");
  importBtn.classList.toggle("is-failed", state === "is-failed");
  importBtn.disabled = state !== "is-failed";
  if (!hadFocus || !importBtn.disabled) return;
  // The next Tab must find a control of the dialog, and the nearest one if possible.
  const list = importBtn.closest<HTMLElement>("#fmFileList");
  (list && tabStops(list).length > 0 ? list : folderMgrDetail).focus({ preventScroll: true });
}

function buildDetail(folder: ImportSubfolder, onSaved: () => void): Detail {
  const meta = parseSidecar(unwritten.get(folder) ?? folder.meta);
  const account = accountOfFolder({ ...folder, meta });
  const onchange = () => void _fmSaveMeta();
  const textProps = { class: "quib-field", type: "text", autocomplete: "off", onchange };
  const accountName = h("input", { id: "fmAccountName", ...textProps, value: account });
  const owner = h("input", {
    ...{ id: "fmOwner", ...textProps, value: meta.owner },
    placeholder: "For example, Maya",
  });
  const accountType = h(
    "select",
    { id: "fmAccountType", class: "quib-field", onchange },
    ...Array.from(ACCOUNT_TYPES, ([value, label]) =>
      h("option", { value, selected: value === meta.accountType }, label),
    ),
  );
  const importAllBtn = textButton("Import All", undefined, {
    disabled: true,
    ...press("_fmImportAll"),
  });
  const fileList = h("div", { id: "fmFileList", tabindex: -1 }, note("Loading…"));
  setChildren(
    folderMgrDetail,
    h(
      "header",
      {},
      h("h3", { id: "fmDetailTitle" }, account),
      button({ class: "quib-icon-btn", ...named("Close"), ...press("_fmCloseDetail") }, "×"),
    ),
    labelled("Account Name", accountName),
    h(
      "div",
      { class: "fm-fields" },
      labelled("Owner", owner),
      labelled("Account Type", accountType),
    ),
    h("header", {}, h("h4", {}, "Files"), importAllBtn),
    fileList,
  );
  return {
    folder,
    read: () =>
      parseSidecar({
        accountName: accountName.value.trim(),
        owner: owner.value.trim(),
        accountType: accountType.value,
      }),
    onSaved,
    importAllBtn,
    fileList,
    files: [],
    isImportingAll: false,
  };
}

function listedFile(info: ImportFileInfo, index: number): ListedFile {
  const props = { "aria-description": info.name, ...press("_fmImportFile", index) };
  return { info, importBtn: textButton("Import", undefined, props) };
}

function fileLine({ info: { name, size, modified }, importBtn }: ListedFile): HTMLElement {
  return h(
    "div",
    { class: "fm-file" },
    icon("file-text"),
    h("span", { class: "quib-cut", "data-tip": name }, name),
    h("small", {}, fmtSize(size)),
    h("small", {}, fmtRelDate(modified, "en-US")),
    importBtn,
  );
}

export function note(...text: string[]): HTMLElement {
  return h("p", { class: "fm-note" }, ...text);
}
