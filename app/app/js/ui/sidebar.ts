/**
 * The sidebar shows sections as a rail of icons or as a list, optionally with a pane for each. It
 * knows nothing of routes and reports the chosen section through callbacks.
 */

import { attempt } from "../lib/attempt.ts";
import { button, type Child, classes, h } from "../lib/dom.ts";
import { type IconSource, renderIcon } from "../lib/icons.ts";
import { listOf } from "../lib/lists.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import { named } from "./icon-btn.ts";
import { matchesShortcut, parseShortcut } from "./shortcut.ts";
import style from "./sidebar.css?inline";
import { fillSlot, idOf, type SlotContent } from "./slot.ts";

export { parseShortcut } from "./shortcut.ts";

export interface Activation {
  /** The section that was active before. */
  prev: string;
  cause: "click" | "shortcut" | "api";
}

export interface SectionDefinition {
  id: string | number;
  icon?: IconSource;
  label?: string;
  shortcut?: string;
  /** In the list layout, consecutive sections of the same group appear under this heading. */
  group?: string;
  /**
   * Runs before the sidebar's `onChange`. While it runs for a section that is not transient,
   * further choices are ignored. An error in it is logged and does not stop the choice.
   */
  onSelect?(id: string, info: Activation): void;
  /**
   * Rendered when the sidebar is created, not on each choice. `setPane` can replace it later and
   * also takes a node.
   */
  pane?: Exclude<SlotContent, Node>;
  /**
   * Blocks the button and the shortcut. `setActiveSection` can still choose the section.
   */
  disabled?: boolean;
  /** Choosing a transient section calls its `onSelect` but does not make it active. */
  transient?: boolean;
}

export interface Section extends SectionDefinition {
  id: string;
  label: string;
  disabled: boolean;
  transient: boolean;
}

export interface SidebarConfig {
  sections?: readonly SectionDefinition[];
  footerSections?: readonly SectionDefinition[];
  layout?: "rail" | "list";
  /**
   * Defaults to the first section, or to the first of the footer if there are no others. Marking
   * it at the start calls neither `onSelect` nor `onChange`.
   */
  activeSection?: string;
  initialCollapsed?: boolean;
  /** Shows labels under the icons in the rail layout. */
  showLabels?: boolean;
  /** False leaves the panes out. */
  showIsland?: boolean;
  /** Expands a collapsed sidebar over the page on hover. The host must be a positioned element. */
  peekOnHover?: boolean | (() => boolean);
  logo?: { top?: SlotContent; bottom?: SlotContent };
  className?: string;
  ariaLabel?: string;
  onChange?(id: string, info: Activation): void;
  /**
   * Not called for `initialCollapsed`, nor when `setCollapsed` asks for the state the sidebar
   * already has.
   */
  onCollapseChange?(collapsed: boolean): void;
  /** Called after the sidebar is mounted, so that the caller can draw the icons. */
  onIconsReady?(root: HTMLElement): void;
}

export interface Sidebar {
  el: HTMLElement;
  rail: HTMLElement;
  island: HTMLElement | null;
  setActiveSection(id: string): void;
  getActiveSection(): string;
  toggle(): void;
  setCollapsed(collapsed: boolean): void;
  isCollapsed(): boolean;
  setPane(id: string, content: SlotContent): void;
  destroy(): void;
}

/** Error messages number the footer's sections from here, to tell them from the others. */
const FOOTER_INDEX = 1000;
/**
 * Milliseconds that an unfolded sidebar stays open after the pointer leaves, so that a brief slip
 * off its edge does not fold it.
 */
const PEEK_LINGERS = 120;
const PANE_ERROR = "ui-sidebar pane render error";

export function createSidebar(host: Element | null, config: SidebarConfig = {}): Sidebar {
  required(host, "createSidebar: host element required");
  addStyleOnce("ui-sidebar-base-styles-v1", style);
  const main = listOf(config.sections).map(normalizeSection);
  const footer = listOf(config.footerSections).map((section, index) =>
    normalizeSection(section, FOOTER_INDEX + index),
  );
  // Main and footer sections share one map, so an id may occur once across both. The map keeps
  // their order, which makes the first key the first main section, if there is one.
  const sections = byId([...main, ...footer]);
  const [first] = sections.keys();
  if (first === undefined) throw new Error("createSidebar: at least one section required");

  const isList = config.layout === "list";
  // One signal ends everything: it removes the listeners, clears the hover timer and makes later
  // calls to choose, toggle or fill a pane do nothing.
  const life = new AbortController();
  const { signal } = life;
  let active = config.activeSection ?? first;
  let isActivating = false;

  const buttons = mapValues(sections, (section) =>
    sectionButton(section, () => activate(section.id, "click")),
  );
  const panes = config.showIsland === false ? undefined : mapValues(sections, sectionPane);
  // Called once for the main sections and once for the footer. The footer's first section
  // therefore has no predecessor, and its group gets a heading even if the last main section is in
  // the same group.
  const entries = (list: Section[]) =>
    list.flatMap((section, index) => [
      isList && groupHeading(section, list[index - 1]),
      buttons.get(section.id),
    ]);
  // The root is already a navigation landmark, so role "none" avoids announcing a second one.
  const rail = h(
    "nav",
    { class: "ui-sidebar__rail", role: "none" },
    logoSlot("top", config.logo?.top),
    ...entries(main),
    footer.length > 0 && h("div", { class: "ui-sidebar__rail-spacer" }),
    ...entries(footer),
    logoSlot("bottom", config.logo?.bottom),
  );
  const island = panes ? h("div", { class: "ui-sidebar__island" }, ...panes.values()) : null;
  const root = { class: rootClasses(config), role: "navigation", "aria-label": config.ariaLabel };
  const el = h("div", root, rail, island);

  markActive();
  host.append(el);
  peekOnHover(el, config.peekOnHover ?? true, signal);
  listenForShortcuts([...sections.values()], (id) => activate(id, "shortcut"), signal);
  attempt(() => config.onIconsReady?.(el));

  function markActive(): void {
    for (const [id, own] of buttons) {
      own.ariaCurrent = own.classList.toggle("is-active", id === active) ? "true" : null;
      panes?.get(id)?.classList.toggle("is-active", id === active);
    }
  }

  // The single path for clicks, shortcuts and API calls. Unknown ids, calls made from within a
  // running choice and calls after `destroy` are dropped.
  function activate(id: string, cause: Activation["cause"]): void {
    const section = sections.get(id);
    if (!section || isActivating || signal.aborted) return;
    // Taken before `active` changes, so that `prev` is the old section. Choosing "b" while "b" is
    // active gives a `prev` of "b".
    const info = { prev: active, cause };
    const select = () => attempt(() => section.onSelect?.(id, info), "ui-sidebar onSelect error");
    // Returns before `isActivating` is set, so a transient section's `onSelect` may itself choose
    // another section.
    if (section.transient) {
      select();
      return;
    }
    // The state and the marks change before the callbacks run, so `getActiveSection` already
    // returns the new id in them. `attempt` keeps their errors from skipping the reset below,
    // without which later choices would be ignored.
    isActivating = true;
    active = id;
    markActive();
    select();
    attempt(() => config.onChange?.(id, info));
    isActivating = false;
  }

  function isCollapsed(): boolean {
    return el.classList.contains("is-collapsed");
  }

  function toggle(): void {
    if (signal.aborted) return;
    const collapsed = el.classList.toggle("is-collapsed");
    // If the class stayed on after expanding during a peek, collapsing again under the pointer
    // would leave the sidebar unfolded.
    el.classList.remove("is-peek");
    attempt(() => config.onCollapseChange?.(collapsed));
  }

  return {
    el,
    rail,
    island,
    setActiveSection: (id) => activate(id, "api"),
    getActiveSection: () => active,
    toggle,
    setCollapsed(collapsed) {
      if (Boolean(collapsed) !== isCollapsed()) toggle();
    },
    isCollapsed,
    setPane(id, content) {
      const pane = panes?.get(id);
      if (pane && !signal.aborted) fillSlot(pane, content, PANE_ERROR);
    },
    destroy() {
      life.abort();
      el.remove();
    },
  };
}

/** Fills in a section's defaults. Throws if it has no id; `index` appears in that message. */
export function normalizeSection(section: SectionDefinition, index = 0): Section {
  const id = idOf(section, "Section", index);
  const { onSelect, pane } = section;
  // Values of the wrong type are dropped, not refused: a `pane` that is neither a function nor a
  // string becomes undefined, and `disabled` counts only when it is exactly true.
  return {
    id,
    icon: section.icon,
    label: section.label ?? id,
    shortcut: section.shortcut,
    group: section.group,
    onSelect: typeof onSelect === "function" ? onSelect : undefined,
    pane: typeof pane === "function" || typeof pane === "string" ? pane : undefined,
    disabled: section.disabled === true,
    transient: section.transient === true,
  };
}

function byId(sections: Section[]): Map<string, Section> {
  const found = new Map<string, Section>();
  for (const section of sections) {
    if (found.has(section.id)) throw new Error(`ui-sidebar: duplicate section id "${section.id}"`);
    found.set(section.id, section);
  }
  return found;
}

function mapValues<T>(
  sections: Map<string, Section>,
  make: (section: Section) => T,
): Map<string, T> {
  return new Map([...sections].map(([id, section]) => [id, make(section)]));
}

function rootClasses({ layout, initialCollapsed, showLabels, className }: SidebarConfig): string {
  return classes(
    "ui-sidebar",
    layout === "list" ? "layout-list" : "layout-rail",
    initialCollapsed === true && "is-collapsed",
    showLabels === true && "show-labels",
    className,
  );
}

function sectionButton(section: Section, onclick: () => void): HTMLElement {
  const { id, label, disabled } = section;
  const el = button({
    class: "ui-sidebar__btn",
    "data-section-id": id,
    disabled,
    "aria-disabled": disabled && "true",
    ...named(label),
    "data-tip-kbd": section.shortcut,
    onclick,
  });
  renderIcon(el, section.icon).append(
    h("span", { class: "ui-sidebar__btn-label quib-cut" }, label),
  );
  return el;
}

function sectionPane({ id, pane }: Section): HTMLElement {
  return fillSlot(h("div", { class: "ui-sidebar__pane", "data-section-id": id }), pane, PANE_ERROR);
}

/**
 * Compares with the section just before, so the groups A, A, none, A give headings at the first
 * and the fourth.
 */
function groupHeading({ group }: Section, before: Section | undefined): Child {
  if (!group || group === before?.group) return null;
  return h("div", { class: "ui-sidebar__group-heading quib-caption quib-cut" }, group);
}

function logoSlot(place: "top" | "bottom", content: SlotContent | undefined): Child {
  return content ? fillSlot(h("div", { class: `ui-sidebar__rail-logo-${place}` }), content) : null;
}

function peekOnHover(el: HTMLElement, isOn: boolean | (() => boolean), signal: AbortSignal): void {
  let lingering: ReturnType<typeof setTimeout> | undefined;
  const enter = () => {
    if (!el.classList.contains("is-collapsed")) return;
    // Asked on each entering, so a function can switch peeking on and off while the sidebar lives.
    if (!(typeof isOn === "function" ? isOn() : isOn)) return;
    // Coming back within the delay cancels the pending fold.
    clearTimeout(lingering);
    el.classList.add("is-peek");
  };
  const leave = () => {
    clearTimeout(lingering);
    lingering = setTimeout(() => el.classList.remove("is-peek"), PEEK_LINGERS);
  };
  el.addEventListener("pointerenter", enter, { signal });
  el.addEventListener("pointerleave", leave, { signal });
  // The signal removes the listeners by itself, but a timer that is already running has to be
  // cleared.
  signal.addEventListener("abort", () => clearTimeout(lingering));
}

function listenForShortcuts(
  sections: Section[],
  onPress: (id: string) => void,
  signal: AbortSignal,
): void {
  const shortcuts = sections.flatMap(({ id, shortcut: text, disabled }) => {
    // Disabled sections are left out here, so an enabled one with the same shortcut still gets the
    // press.
    const shortcut = disabled ? null : parseShortcut(text);
    return shortcut ? [{ id, shortcut }] : [];
  });
  const takeKey = (event: KeyboardEvent) => {
    // The first match wins where sections share a shortcut, with main sections ahead of the
    // footer's.
    const pressed = shortcuts.find(({ shortcut }) => matchesShortcut(event, shortcut));
    if (!pressed || takesTyping(event.target)) return;
    event.preventDefault();
    onPress(pressed.id);
  };
  if (shortcuts.length > 0) window.addEventListener("keydown", takeKey, { signal });
}

/**
 * A target that is no HTML element, such as the window, counts as no place to type. Any `input`
 * counts as one, check boxes included.
 */
function takesTyping(target: EventTarget | null): boolean {
  if (!(target instanceof HTMLElement)) return false;
  return target.isContentEditable || target.matches("input, textarea, select");
}
