/** The form in which an account is renamed and set up, and its saving. */

import { type AccountStats, classifyAsCash } from "#js/account-figures.ts";
import { failureText } from "#js/import/failure-text.ts";
import { h } from "#js/lib/dom.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { showToast } from "#js/ui/toast.ts";
import { renameAccount, updateAccountMeta } from "../../data/store-adapter.ts";
import { bankPicker, limitField, typePicker } from "./fields.ts";

export type EditorField = "name" | "creditLimit";

export interface FormOwner {
  /** Aborts when the editor closes, which it may do in the middle of a save. */
  signal: AbortSignal;
  close(): void;
  /** Called once the editor is closed and its writes have ended, if any of them succeeded. */
  onStored(): void;
}

export interface EditorForm {
  el: HTMLElement;
  focus(field?: EditorField): void;
}

export function buildEditorForm(stats: AccountStats, owner: FormOwner): EditorForm {
  const { signal, close } = owner;
  /** The account's name in the store. It changes even if the write after a rename fails. */
  let storedName = stats.name;
  let isSaving = false;
  let hasStored = false;

  const name = h("input", {
    class: "quib-field",
    name: "name",
    value: stats.name,
    spellcheck: "false",
    autocomplete: "off",
  });
  const type = typePicker(stats.type, signal);
  const bank = bankPicker(stats.bankSlug, () => name.value, signal);
  const limit = classifyAsCash(stats) ? undefined : limitField(stats.creditLimit);
  const status = h("p", { class: "account-editor__status", role: "status" });
  const cancelButton = textButton("Cancel", "ghost", { onclick: close });
  const saveButton = textButton("Save", "primary", { type: "submit" });
  const el = h(
    "form",
    { class: "account-editor", "aria-label": `Edit ${stats.name}`, onsubmit },
    labelled("Name", name),
    labelled("Type", type.el),
    labelled("Bank", bank.el),
    limit && labelled("Credit limit", limit.el),
    h("div", { class: "account-editor__actions" }, status, cancelButton, saveButton),
  );
  signal.addEventListener("abort", reportStored);

  function onsubmit(event: Event): void {
    event.preventDefault();
    if (isSaving) return;
    const newName = name.value.trim();
    if (newName) {
      void save(newName);
    } else {
      showStatus("Name is required", true);
      name.focus();
    }
  }

  async function save(newName: string): Promise<void> {
    showStatus("Saving…", false);
    setSaving(true);
    try {
      await write(newName);
      close();
    } catch (error) {
      logSaveFailure(error);
      const message = `Save failed: ${failureText(error)}`;
      if (signal.aborted) showToast(message, { type: "error" });
      else showStatus(message, true);
    }
    setSaving(false);
    // Disabling the button took the focus from it.
    if (document.activeElement === document.body) saveButton.focus();
    reportStored();
  }

  async function write(newName: string): Promise<void> {
    // A rename drops the old record, so a limit is written again even if its field is not shown.
    const creditLimit = limit ? limit.value() : stats.creditLimit;
    const patch = {
      type: type.value(),
      bankSlug: bank.value(),
      ...((limit || creditLimit > 0) && { creditLimit }),
    };
    if (newName !== storedName) {
      const moved = await renameAccount(storedName, newName);
      hasStored = true;
      // The rows of "Unknown" carry no name and do not move. Its settings stay with them.
      if (moved > 0) storedName = newName;
    }
    await updateAccountMeta(storedName, patch);
    hasStored = true;
  }

  function reportStored(): void {
    if (hasStored && signal.aborted && !isSaving) owner.onStored();
  }

  function setSaving(saving: boolean): void {
    isSaving = saving;
    cancelButton.disabled = saving;
    saveButton.disabled = saving;
  }

  function showStatus(text: string, isError: boolean): void {
    status.textContent = text;
    status.classList.toggle("is-error", isError);
  }

  return {
    el,
    focus(field) {
      const input = (field === "creditLimit" && limit?.input) || name;
      input.focus({ preventScroll: true });
      input.select();
    },
  };
}

export function logSaveFailure(error: unknown): void {
  console.error("[accounts] save failed", error);
}
