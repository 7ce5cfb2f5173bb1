/** The launcher for the keyboard: commands under their headings, found by typing. One at a time. */

import { attempt } from "#js/lib/attempt.ts";
import { type Child, h } from "#js/lib/dom.ts";
import { noteFocus } from "#js/lib/focus.ts";
import { icon } from "#js/lib/icons.ts";
import { listOf } from "#js/lib/lists.ts";
import { addOverlay } from "#js/lib/overlays.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import style from "#js/ui/command-palette.css?inline";
import { createSearchList } from "#js/ui/search-list.ts";

export interface PaletteCommand {
  /** Commands of one group in a row share its heading. */
  group?: string;
  label: string;
  /** What is searched in the label's stead. */
  search?: string;
  /** Without it, the group's. */
  icon?: string;
  /** A shortcut to show. */
  hint?: string;
  run(): void;
}

export interface CommandPalette {
  /** For commands that take a moment to find; they follow the others. */
  add(commands: readonly PaletteCommand[]): void;
  close(): void;
}

/**
 * A group that is not listed here gets the circle, unless the command brings its own icon.
 */
const GROUP_ICONS = new Map([
  ["Go", "arrow-right"],
  ["Theme", "palette"],
  ["Action", "zap"],
  ["Txn", "receipt"],
]);
const KEY_HINTS = ["↑↓ navigate", "↵ select", "esc close"];
const ROWS_AT_FIRST = 12;
const MOST_MATCHES = 20;

/**
 * This stays set after the palette has closed, which does no harm because a second `close` returns
 * at once.
 */
let opened: CommandPalette | undefined;

export function openCommandPalette(
  options: { commands?: readonly PaletteCommand[] } = {},
): CommandPalette {
  addStyleOnce("quib-command-palette-styles-v1", style);
  // This must come before `noteFocus`. The old palette first gives the focus back, so the new one
  // notes that place and not a field that is about to vanish.
  opened?.close();
  const commands = listOf(options.commands);
  const life = new AbortController();
  const restoreFocus = noteFocus();

  const { field, list, focus, refresh } = createSearchList<PaletteCommand>({
    name: "Commands",
    placeholder: "Search or type a command…",
    emptyText: "No matches.",
    find: (query) => matching(commands, query),
    renderLead: heading,
    renderRow: row,
    // The palette goes first, so a command that opens a dialog finds the focus back where it was.
    // `run` is taken out of its command and so is called without `this`.
    onChoose({ run }) {
      close();
      attempt(run, "[cmd] run failed");
    },
  });
  const hints = KEY_HINTS.map((hint) => h("span", {}, hint));
  const box = h(
    "div",
    { class: "palette island", role: "dialog", "aria-label": "Command Palette" },
    field,
    list,
    h("div", { class: "palette__keys" }, ...hints),
  );
  const layer = h("div", { class: "palette-backdrop" }, box);
  layer.addEventListener("click", ({ target }) => target === layer && close());
  // A press on a row or a heading would otherwise take the focus from the field and end the
  // typing. The field keeps its default, which places the caret.
  box.addEventListener("mousedown", (event) => event.target === field || event.preventDefault());
  document.body.append(layer);
  addOverlay({ el: box, onEscape: close }, life.signal);
  focus();

  function close(): void {
    // Without this a late second call would pull the focus away from wherever the user has gone
    // since.
    if (life.signal.aborted) return;
    life.abort();
    layer.remove();
    restoreFocus();
  }

  opened = {
    close,
    add(more) {
      // `find` reads this same array, so the refresh is enough to search the new commands too.
      commands.push(...more);
      refresh();
    },
  };
  return opened;
}

/**
 * The query is compared as it comes, so it must already be in lower case.
 */
function matching(commands: readonly PaletteCommand[], query: string): PaletteCommand[] {
  if (query === "") return commands.slice(0, ROWS_AT_FIRST);
  return commands
    .filter(({ search, label }) => (search ?? label).toLowerCase().includes(query))
    .slice(0, MOST_MATCHES);
}

/**
 * Only the row directly before counts, so Go, Txn, Go gives three headings. The first row has no
 * `previous` and gets its heading without a divider.
 */
function heading({ group = "" }: PaletteCommand, previous?: PaletteCommand): Child[] {
  if (previous && (previous.group ?? "") === group) return [];
  return [
    previous && h("div", { class: "palette__divider" }),
    h("div", { class: "palette__group quib-caption", "aria-hidden": "true" }, group),
  ];
}

function row(command: PaletteCommand, query: string): Child[] {
  const { group = "", label, hint } = command;
  return [
    icon(command.icon ?? GROUP_ICONS.get(group) ?? "circle"),
    h("span", { class: "palette__label quib-cut" }, ...highlighted(label, query)),
    hint && h("kbd", { class: "palette__hint" }, hint),
  ];
}

/**
 * For "Switch to <Dark>" and "dark" the match runs from 11 to 15, and the slices keep the label's
 * own capitals. A row that was found by its `search` text may have no match here and stays plain.
 */
function highlighted(label: string, query: string): Child[] {
  const start = query ? label.toLowerCase().indexOf(query) : -1;
  if (start < 0) return [label];
  const end = start + query.length;
  return [label.slice(0, start), h("mark", {}, label.slice(start, end)), label.slice(end)];
}
