/** Opens an account's form below its row, and closes it again. */

import type { AccountStats } from "#js/account-figures.ts";
import { hasFocusWithin } from "#js/lib/focus.ts";
import { topOverlay } from "#js/lib/overlays.ts";
import { buildEditorForm, type EditorField } from "./editor-form.ts";
import { PICKER_LIST } from "./picker.ts";

export interface EditorOptions {
  focus?: EditorField;
  onClose(): void;
  /** Called after `onClose` if the editor has changed stored data. */
  onStored(): void;
}

export interface Editor {
  /** The account's name as its row shows it. */
  name: string;
  /** Follows the account to its row in a re-rendered list, or closes if it has none. */
  moveTo(row: HTMLElement | undefined): void;
  close(): void;
}

export function openEditor(
  firstRow: HTMLElement,
  stats: AccountStats,
  { focus, onClose, onStored }: EditorOptions,
): Editor {
  const life = new AbortController();
  const { signal } = life;
  const form = buildEditorForm(stats, { signal, close, onStored });
  let row = firstRow;
  moveTo(row);
  form.focus(focus);
  // The window hears a key before the overlays do, which would give Escape to an open list alone.
  window.addEventListener("keydown", closeOnEscape, { capture: true, signal });

  function moveTo(newRow: HTMLElement | undefined): void {
    if (!newRow) {
      close();
      return;
    }
    row = newRow;
    row.classList.add("is-editing");
    row.after(form.el);
  }

  function closeOnEscape(event: KeyboardEvent): void {
    const overlay = topOverlay();
    const isCovered = overlay && !overlay.classList.contains(PICKER_LIST);
    if (event.key !== "Escape" || event.isComposing || isCovered) return;
    event.preventDefault();
    event.stopPropagation();
    close();
  }

  function close(): void {
    if (signal.aborted) return;
    onClose();
    life.abort();
    // The body has the focus while the Save button is disabled.
    const hadFocus = hasFocusWithin(form.el) || document.activeElement === document.body;
    form.el.remove();
    row.classList.remove("is-editing");
    if (hadFocus) row.querySelector("button")?.focus({ preventScroll: true });
  }

  return { name: stats.name, moveTo, close };
}
