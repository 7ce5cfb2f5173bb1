/** The command palette: every command of the workspace, found by typing. */

import { ActionType, actionLog } from "@quibra/actions";
import { type Child, classes, h } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import style from "#js/ui/command-palette.css?inline";
import { createSearchList } from "#js/ui/search-list.ts";
import { closeAllDropdowns } from "../kit/dropdown.ts";
import { createOverlay } from "../kit/overlay.ts";
import type { CommandAction } from "../model/commands.ts";
import { closeLogViewer, logViewer } from "../settings/log-viewer.ts";
import { closeSettings } from "../settings/settings.ts";
import { _buildCmdActions } from "./palette-commands.ts";

let _cmdActions: CommandAction[] = [];
/** The commands that match what is typed. They are listed before all others. */
let found: CommandAction[] = [];

const { field, list } = createSearchList<CommandAction>({
  name: "Commands",
  placeholder: "Type a command…",
  emptyText: "",
  wraps: true,
  find,
  renderLead: heading,
  renderRow: content,
  onChoose: choose,
});
field.id = "cmdInput";
list.id = "cmdList";
field.setAttribute("aria-controls", list.id);

const panel = h(
  "div",
  { class: "palette", "aria-label": "Command palette", onkeydown: closeBelow },
  field,
  list,
);
export const cmdOverlay = h("div", { id: "cmdOverlay" }, panel);

const overlay = createOverlay(cmdOverlay, panel);

export const closeCmdPalette = overlay.close;
export const isCmdPaletteOpen = overlay.isOpen;

export function openCmdPalette(): void {
  addStyleOnce("quib-command-palette-styles-v1", style);
  closeAllDropdowns();
  _cmdActions = _buildCmdActions();
  renderCmdList("");
  overlay.open();
}

/** Lists the commands anew, as if the query had been typed. */
export function renderCmdList(query: string): void {
  field.value = query;
  field.dispatchEvent(new Event("input"));
}

/** The Escape that closes the palette also closes the log viewer or the settings below it. */
function closeBelow({ key, defaultPrevented }: KeyboardEvent): void {
  if (key !== "Escape" || !defaultPrevented) return;
  if (logViewer.isOpen()) closeLogViewer();
  else closeSettings();
}

function find(query: string): CommandAction[] {
  const isMatch = ({ label, group }: CommandAction) =>
    `${label} ${group}`.toLowerCase().includes(query);
  found = query === "" ? [] : _cmdActions.filter(isMatch);
  const others = found.length > 0 ? _cmdActions.filter((each) => !isMatch(each)) : _cmdActions;
  return [...found, ...others];
}

/** The matches share one heading. Every other command is listed under its group's. */
function heading(command: CommandAction, previous?: CommandAction): Child[] {
  const isFound = (each?: CommandAction) => each !== undefined && found.includes(each);
  if (isFound(command)) return previous ? [] : [caption("Matches")];
  const followsMatches = isFound(previous);
  if (previous?.group === command.group && !followsMatches) return [];
  const divider = followsMatches && h("div", { class: "palette__divider" });
  return [divider, caption(command.group)];
}

function caption(text: string): HTMLElement {
  return h("div", { class: "palette__group quib-caption", "aria-hidden": "true" }, text);
}

function content({ icon: glyph, label, shortcut, danger }: CommandAction): Child[] {
  const keys = [...(shortcut ?? "")].map((key) => h("kbd", {}, key));
  return [
    icon(glyph),
    h("span", { class: classes("palette__label quib-cut", danger && "is-danger") }, label),
    keys.length > 0 && h("span", { class: "palette__hint" }, ...keys),
  ];
}

function choose({ id, action }: CommandAction): void {
  actionLog.record(ActionType.COMMAND_PALETTE_USED, { command_id: id });
  // The command may open another overlay, which must then get the focus.
  overlay.close();
  action();
}
