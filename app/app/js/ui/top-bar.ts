/**
 * The bar across the top of the window. Its left, centre and right slots hold islands, which are
 * groups of controls that the caller renders.
 */

import { attempt } from "../lib/attempt.ts";
import { classes, h } from "../lib/dom.ts";
import type { IconSource } from "../lib/icons.ts";
import { listOf } from "../lib/lists.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import { iconBtn } from "./icon-btn.ts";
import { fillSlot, idOf } from "./slot.ts";
import style from "./top-bar.css?inline";

const SLOTS = ["left", "center", "right"] as const;

export type TopBarSlot = (typeof SLOTS)[number];

export type RenderIsland = (el: HTMLElement, ctx: { id: string; slot?: TopBarSlot }) => void;

export interface IslandDefinition {
  id: string | number;
  render?: RenderIsland;
  className?: string;
  /** This does not place the island. The key in `slots` or the argument of `addIsland` does. */
  slot?: TopBarSlot;
}

export interface TopBarConfig {
  slots?: Partial<Record<TopBarSlot, readonly IslandDefinition[]>>;
  /** The window can be dragged by the bar, outside its islands. */
  draggable?: boolean;
  /** Leaves room at the left for the window's own buttons on macOS. */
  trafficLightReserve?: boolean;
  className?: string;
  ariaLabel?: string;
  /**
   * Called once after mounting so that the caller can draw the icons, but not for later islands.
   */
  onIconsReady?(root: HTMLElement): void;
}

export interface TopBar {
  el: HTMLElement;
  getIsland(id: string): HTMLElement | null;
  /** A string is inserted as HTML, so it must never come from a statement or a note. */
  setIslandContent(id: string, content: string | Node | RenderIsland): void;
  addIsland(slot: TopBarSlot, island: IslandDefinition): HTMLElement;
  removeIsland(id: string): void;
  destroy(): void;
}

export interface TopBarButtonOptions {
  icon?: IconSource;
  /** The button's accessible name, and its tooltip unless `title` is given. */
  label?: string;
  title?: string;
  /** A shortcut for the tooltip to show; the caller listens for the keys. */
  kbd?: string;
  onClick?(event: MouseEvent): void;
  active?: boolean;
  testid?: string;
}

export function createTopBar(host: Element | null, config: TopBarConfig = {}): TopBar {
  required(host, "createTopBar: host element required");
  addStyleOnce("ui-topbar-base-styles-v1", style);
  const islands = new Map<string, HTMLElement>();
  const slots = new Map(
    SLOTS.map((slot) => [slot, h("div", { class: `ui-topbar__slot ui-topbar__slot--${slot}` })]),
  );
  const names = classes(
    "ui-topbar",
    config.draggable && "is-draggable",
    config.trafficLightReserve && "reserve-traffic-lights",
    config.className,
  );
  const props = { class: names, role: "toolbar", "aria-label": config.ariaLabel };
  const el = h("header", props, ...slots.values());

  for (const slot of SLOTS) {
    for (const island of listOf(config.slots?.[slot]).map(normalizeIsland)) {
      if (islands.has(island.id)) throw new Error(`ui-topbar: duplicate island id "${island.id}"`);
      place(slot, island);
    }
  }
  if (config.draggable) el.addEventListener("pointerdown", (press) => dragWindow(press, el));
  host.append(el);
  attempt(() => config.onIconsReady?.(el));

  function place(slot: TopBarSlot, { id, render, className }: Island): HTMLElement {
    const names = classes("ui-topbar__island", slot === "center" && "center", className);
    const island = fill(h("div", { class: names, "data-island-id": id }), render, { id, slot });
    slots.get(slot)?.append(island);
    islands.set(id, island);
    return island;
  }

  return {
    el,
    getIsland: (id) => islands.get(id) ?? null,
    setIslandContent(id, content) {
      const island = islands.get(id);
      if (island) fill(island, content, { id });
    },
    addIsland(slot, definition) {
      if (!slots.has(slot)) throw new Error(`ui-topbar: invalid slot "${slot}"`);
      const island = normalizeIsland(definition, islands.size);
      if (islands.has(island.id)) {
        throw new Error(`ui-topbar: island id "${island.id}" already exists`);
      }
      return place(slot, island);
    },
    removeIsland(id) {
      islands.get(id)?.remove();
      islands.delete(id);
    },
    destroy() {
      el.remove();
      islands.clear();
    },
  };
}

type Island = IslandDefinition & { id: string };

/** Validates an island's definition. Throws if it has no id; `index` appears in that message. */
export function normalizeIsland(island: IslandDefinition, index = 0): Island {
  const id = idOf(island, "Island", index);
  const { render, className, slot } = island;
  return {
    id,
    render: typeof render === "function" ? render : undefined,
    className,
    slot,
  };
}

export function createTopBarButton(options: TopBarButtonOptions = {}): HTMLButtonElement {
  const { title, kbd, testid } = options;
  const el = iconBtn(options.icon, options.label, (event) => options.onClick?.(event));
  el.classList.add("ui-topbar__btn");
  el.classList.toggle("is-active", Boolean(options.active));
  if (title) el.dataset.tip = title;
  if (kbd) el.dataset.tipKbd = kbd;
  if (testid) el.dataset.testid = testid;
  return el;
}

/**
 * Moves the window with the pointer, unless it fills the screen. The style sheet's drag region does
 * so only in a window without a title bar. In a browser's tab, `moveTo` does nothing.
 */
function dragWindow(press: PointerEvent, bar: HTMLElement): void {
  const { screenX, screenY, outerWidth, outerHeight, screen } = window;
  const isInIsland = press.target instanceof Element && press.target.closest(".ui-topbar__island");
  const isFull = outerWidth >= screen.availWidth && outerHeight >= screen.availHeight;
  if (isInIsland || isFull || press.button !== 0 || press.pointerType === "touch") return;
  const [left, top] = [screenX - press.screenX, screenY - press.screenY];
  const listening = new AbortController();
  const { signal } = listening;
  // `startDrag` would prevent the press, which then leaves the focus in a field that saves on blur.
  if (press.isTrusted) bar.setPointerCapture(press.pointerId);
  const move = (event: PointerEvent) => window.moveTo(left + event.screenX, top + event.screenY);
  window.addEventListener("pointermove", move, { signal });
  window.addEventListener("pointerup", () => listening.abort(), { signal });
  window.addEventListener("pointercancel", () => listening.abort(), { signal });
}

function fill(
  island: HTMLElement,
  content: string | Node | RenderIsland | undefined,
  ctx: Parameters<RenderIsland>[1],
): HTMLElement {
  const bound = typeof content === "function" ? () => content(island, ctx) : content;
  return fillSlot(island, bound, "ui-topbar render error");
}
