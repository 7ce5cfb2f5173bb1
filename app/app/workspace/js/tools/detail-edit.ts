/** Edits the fields in a row's details in place. Leaving a field stores it. */

import { isRecord } from "@quibra/common";
import { fieldOf } from "#js/lib/records.ts";
import { parsedMerchantOf } from "#js/row-fields.ts";
import { invalidateMerchantCache } from "#js/store/merchant-store.ts";
import type { Transaction } from "#js/store.ts";
import { showToast } from "#js/ui/toast.ts";
import { rowsOf, storeFields } from "../actions/edits.ts";
import { events } from "../state/events.ts";
import { state } from "../state/state.ts";
import { tellFailure } from "./failures.ts";
import { forgetMerchantNames, merchantForms, merchantNames, pickMerchant } from "./merchants.ts";

/** These are kept in the row's parsed description. Every other field is the row's own. */
const PARSED_FIELDS = new Set(["merchant", "purpose", "method", "referenceId", "companyId"]);

const PLAIN_DECIMAL = /^[-+]?(\d+\.?\d*|\.\d+)$/;

/** Null stands for a balance that was cleared. */
type Value = string | number | null;

type Normalized = { ok: true; value: Value } | { ok: false; error: string };

const forms = merchantForms("de");

export const DetailEdit = {
  onInputBlur,
  onInputKeydown,
  commitField,
  openMerchantPicker,
  showAddMerchant: forms.show,
  cancelAddMerchant: forms.hide,
  confirmAddMerchant,
  prewarmMerchants: () => void merchantNames(),
  _getMerchants: merchantNames,
  _resetMerchantCache: forgetMerchantNames,
};

/** Reads what was typed into a field. */
export function normalizeValue(field: string, raw: unknown): Normalized {
  const text = String(raw ?? "");
  if (field !== "balance") return { ok: true, value: text };
  if (text.trim() === "") return { ok: true, value: null };
  const figure = text.trim().replaceAll(",", "");
  const value = PLAIN_DECIMAL.test(figure) ? Number(figure) : Number.NaN;
  if (Number.isFinite(value)) return { ok: true, value };
  return { ok: false, error: "Balance must be a number" };
}

/** The store replaces the parsed description as a whole. */
export function buildChanges(row: Transaction, field: string, value: Value): Partial<Transaction> {
  if (!PARSED_FIELDS.has(field)) return { [field]: value };
  return { parsed: { ...(isRecord(row.parsed) && row.parsed), [field]: value } };
}

/** Resolves to false if the row is gone, or if the user was told why the value was not stored. */
async function commitField(id: number, field: string, raw: unknown): Promise<boolean> {
  if (rowsOf([id]).length === 0) return false;
  const normalized = normalizeValue(field, raw);
  if (!normalized.ok) {
    showToast(normalized.error, { type: "error", duration: 3000 });
    return false;
  }
  const { value } = normalized;
  try {
    const isChanged = await storeFields(id, (row) =>
      currentValue(row, field) === (value ?? "") ? undefined : buildChanges(row, field, value),
    );
    if (!isChanged) return true;
  } catch (error) {
    console.warn("[detail-edit] updateTransaction failed:", error);
    tellFailure("Update failed", error);
    return false;
  }
  if (field === "merchant") invalidateMerchantCache();
  events.emit("edited", id, field);
  return true;
}

function currentValue(row: Transaction, field: string): unknown {
  return fieldOf(PARSED_FIELDS.has(field) ? row.parsed : row, field) ?? "";
}

/**
 * The input's default is the stored text, or the one that is being stored. Only another text is
 * committed, because an input cannot show every stored value: it drops line breaks, for example.
 */
function onInputBlur({ target }: FocusEvent, id: number, field: string): void {
  if (!(target instanceof HTMLInputElement)) return;
  const { value, defaultValue } = target;
  if (value === defaultValue.replace(/[\r\n]/g, "")) return;
  target.defaultValue = value;
  void commitField(id, field, value).then((isStored) => {
    const [row] = rowsOf([id]);
    // The field may have been edited again meanwhile.
    if (!row || target.defaultValue !== value) return;
    const text = String(currentValue(row, field));
    target.defaultValue = text;
    const reopened = target.isConnected ? undefined : openInput(id, field);
    if (reopened) reopened.defaultValue = text;
    // A balance can be typed in other forms than the one that is stored.
    if (isStored && target.value === value && document.activeElement !== target) {
      target.value = text;
    }
  });
}

/** The details may have been closed and opened again while a field was being stored. */
function openInput(id: number, field: string): HTMLInputElement | null {
  if (state.expandedRow !== id) return null;
  return document.querySelector(`.detail-row input[data-field="${field}"]`);
}

function onInputKeydown(event: KeyboardEvent, _id: number, _field: string): void {
  const { key, target } = event;
  if (!(target instanceof HTMLInputElement) || event.isComposing) return;
  if (key !== "Enter" && key !== "Escape") return;
  event.preventDefault();
  if (key === "Escape") target.value = target.defaultValue;
  target.blur();
  keepPlaceForTab();
}

/** A Tab that follows leads to the next field. The table would take it back to the row above. */
function keepPlaceForTab(): void {
  const life = new AbortController();
  const options = { capture: true, signal: life.signal };
  addEventListener("focusin", () => life.abort(), options);
  addEventListener("keydown", (event) => event.key === "Tab" && event.stopPropagation(), options);
}

async function openMerchantPicker(id: number, trigger: HTMLElement): Promise<void> {
  const [row] = rowsOf([id]);
  if (!row) return;
  await pickMerchant(trigger, parsedMerchantOf(row), (name) => {
    void commitField(id, "merchant", name);
  });
}

async function confirmAddMerchant(id: number): Promise<void> {
  const added = await forms.submit(id);
  if (!added) return;
  const { name, error } = added;
  if (error) console.warn("[detail-edit] Failed to add merchant:", error);
  if (!(await commitField(id, "merchant", name))) return;
  forms.showMerchant(id, name);
  if (error) tellFailure("Merchant not added to the list", error);
  else showToast(`Merchant "${name}" added`, { type: "success", duration: 2500 });
}
