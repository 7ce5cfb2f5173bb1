/** What the pickers of the add-condition menu have in common. */

import { h } from "#js/lib/dom.ts";
import type { IsOp, NewCondition } from "../../model/conditions.ts";
import type { ConditionField } from "./fields.ts";

export interface Picker {
  el: HTMLElement;
  /** Draws the picker and gives it the focus. */
  show(field: ConditionField): void;
  /** Returns undefined if nothing was entered, or no amount where there must be one. */
  condition(op: IsOp): NewCondition | undefined;
  clear(): void;
}

export const tblFltPanelHint = h("span", { id: "tblFltPanelHint", role: "status" });

export function showHint(text: string): void {
  tblFltPanelHint.textContent = text;
}

/** Marks one of several buttons as the chosen one. */
export function showActive(el: HTMLElement, isActive: boolean): void {
  el.ariaPressed = String(el.classList.toggle("active", isActive));
}
