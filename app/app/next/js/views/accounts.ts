/** Lists what each account holds and each card owes. A row opens the account's editor below it. */

import {
  type AccountGroup,
  type AccountStats,
  applyAccountMeta,
  buildGroups,
  computeAccountStats,
  formatGroupHeader,
} from "#js/account-figures.ts";
import { h } from "#js/lib/dom.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { type CardList, createCardList } from "#js/ui/card-list.ts";
import { listAccounts, listTransactions } from "../data/store-adapter.ts";
import type { ViewContext, ViewHandle } from "../view.ts";
import { nextStep } from "./_shared/stored-list.ts";
import { loadView } from "./_shared/view-load.ts";
import style from "./accounts/accounts.css?inline";
import { type Editor, openEditor } from "./accounts/editor.ts";
import { type EditorField, logSaveFailure } from "./accounts/editor-form.ts";
import { rowBinding } from "./accounts/row.ts";

const COLLAPSED_STORAGE_KEY = "accounts.collapsedGroups";

export function mount(host: HTMLElement, ctx: ViewContext): ViewHandle {
  addStyleOnce("quib-accounts-view-styles-v1", style);
  const body = host.appendChild(h("div", { class: "accounts view-cards" }));
  let accounts: AccountStats[] = [];
  let list: CardList<AccountGroup> | undefined;
  let editor: Editor | undefined;

  const load = loadView(body, {
    name: "accounts",
    failureLead: "",
    read: readAccounts,
    show,
    onReloadFailure: logSaveFailure,
  });

  function show(loaded: AccountStats[]): void {
    accounts = loaded;
    const groups = buildGroups(accounts);
    if (!list) {
      list = createList(groups);
      return;
    }
    // The user may have opened another editor while the figures were loading.
    const focused = document.activeElement;
    list.update(groups);
    editor?.moveTo(rowOf(editor.name));
    if (editor && focused instanceof HTMLElement) focused.focus({ preventScroll: true });
  }

  function createList(groups: AccountGroup[]): CardList<AccountGroup> {
    const created = createCardList<AccountStats, AccountGroup>(body, {
      groups,
      renderRow: (stats, group) =>
        rowBinding(stats, group, () => toggleEditor(stats, "creditLimit")),
      formatGroupHeader,
      onRowActivate: (stats) => toggleEditor(stats),
      collapsedStorageKey: COLLAPSED_STORAGE_KEY,
      emptyText: "Import transactions to see your accounts here.",
      emptyStep: nextStep(ctx, false),
    });
    created.el.addEventListener("click", onListClick);
    return created;
  }

  function onListClick({ target, detail }: MouseEvent): void {
    // A key on a row's name has already gone to `onRowActivate`, and then bubbles as a click.
    if (!(target instanceof Element) || (detail === 0 && target.matches("button"))) return;
    const name = target.closest<HTMLElement>(".cl-row")?.dataset.rowId;
    const stats = accounts.find((account) => account.name === name);
    if (stats) toggleEditor(stats);
  }

  function toggleEditor(stats: AccountStats, focus?: EditorField): void {
    const wasOpen = editor?.name === stats.name;
    editor?.close();
    const row = rowOf(stats.name);
    if (wasOpen || !row) return;
    const onClose = () => {
      editor = undefined;
    };
    editor = openEditor(row, stats, { focus, onClose, onStored });
  }

  function onStored(): void {
    // A slow rename can end after the user has moved on to a view that shows the old name.
    if (load.signal.aborted) ctx.refresh?.();
    else void load.reload();
  }

  function rowOf(name: string): HTMLElement | undefined {
    const rows = body.querySelectorAll<HTMLElement>(".cl-row");
    return [...rows].find(({ dataset }) => dataset.rowId === name);
  }

  return {
    isBusy: () => editor !== undefined,
    unmount() {
      load.unmount();
      editor?.close();
      list?.destroy();
      host.replaceChildren();
    },
  };
}

async function readAccounts(): Promise<AccountStats[]> {
  // Without the records, the accounts still show their figures and what their names suggest.
  const [rows, records] = await Promise.all([listTransactions(), listAccounts().catch(() => [])]);
  return applyAccountMeta(computeAccountStats(rows, new Date()), records);
}
