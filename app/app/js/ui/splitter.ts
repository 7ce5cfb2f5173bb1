/**
 * A bar between two areas that resizes one of them by dragging or with the arrow keys. A double
 * click resets the size.
 */

import { attempt } from "../lib/attempt.ts";
import { clamp } from "../lib/clamp.ts";
import { classes, h } from "../lib/dom.ts";
import { startDrag } from "../lib/drag.ts";
import { readPref, writePref } from "../lib/prefs.ts";
import { addStyleOnce } from "../lib/style.ts";
import style from "./splitter.css?inline";

export { clamp as clampSize } from "../lib/clamp.ts";

export interface SplitterConfig {
  /** A vertical bar sets a width, and a horizontal bar sets a height. */
  orientation?: "vertical" | "horizontal";
  min?: number | null;
  max?: number | null;
  /** The starting size if none is stored. */
  initial?: number | null;
  /** The size that a double click restores. Defaults to `initial`, then to the range's middle. */
  resetSize?: number | null;
  persistKey?: string;
  /** The element that gets the size. */
  target?: HTMLElement;
  /** A CSS variable that gets the size. It is set on `cssVarScope`, by default the root element. */
  cssVar?: string;
  cssVarScope?: HTMLElement;
  /** Called whenever the size is set, including the initial size. */
  onResize?(size: number): void;
  /** Called at the end of a drag, after an arrow key and after a reset. */
  onCommit?(size: number): void;
  /**
   * Dragging below this size stops resizing and calls `onCollapseChange(true)`. Dragging back calls
   * it with false. The threshold has no effect without that callback.
   */
  collapseThreshold?: number;
  onCollapseChange?(collapsed: boolean): void;
  className?: string;
}

export interface Splitter {
  /** The caller inserts this element between the two areas. */
  el: HTMLElement;
  getSize(): number;
  setSize(size: number): void;
  reset(): void;
  destroy(): void;
}

const AXES = {
  vertical: {
    size: "width",
    edge: "left",
    pointer: "clientX",
    keys: ["ArrowLeft", "ArrowRight"],
    bodyClass: "ui-splitter-dragging-v",
  },
  horizontal: {
    size: "height",
    edge: "top",
    pointer: "clientY",
    keys: ["ArrowUp", "ArrowDown"],
    bodyClass: "ui-splitter-dragging-h",
  },
} as const;

const STEP = 10;
const SHIFT_STEP = 40;

export function createSplitter(config: SplitterConfig = {}): Splitter {
  addStyleOnce("ui-splitter-base-styles-v1", style);
  const { target, persistKey, cssVar, cssVarScope = document.documentElement } = config;
  const orientation = config.orientation === "horizontal" ? "horizontal" : "vertical";
  const axis = AXES[orientation];
  const min = config.min ?? 120;
  const max = config.max ?? 800;
  const resetSize = config.resetSize ?? config.initial ?? Math.round((min + max) / 2);

  const el = h("div", {
    class: classes("ui-splitter", `orient-${orientation}`, config.className),
    role: "separator",
    tabindex: 0,
    "aria-label": "Resize",
    "aria-orientation": orientation,
    "aria-valuemin": min,
    "aria-valuemax": max,
    onpointerdown: drag,
    ondblclick: reset,
    onkeydown: step,
  });
  let size = min;
  let isCollapsed = false;
  let breakOffDrag: (() => void) | undefined;
  apply(storedSize(persistKey) ?? config.initial ?? resetSize);

  function apply(wanted: number): void {
    size = clamp(wanted, min, max);
    el.ariaValueNow = String(size);
    if (target) target.style[axis.size] = `${size}px`;
    if (cssVar) cssVarScope.style.setProperty(cssVar, `${size}px`);
    attempt(() => config.onResize?.(size), "ui-splitter onResize error");
  }

  function store(): void {
    if (persistKey) writePref(persistKey, String(size));
  }

  function commit(): void {
    store();
    attempt(() => config.onCommit?.(size));
  }

  function reset(): void {
    apply(resetSize);
    commit();
  }

  function step(event: KeyboardEvent): void {
    const [smaller, larger] = axis.keys;
    if (event.key !== smaller && event.key !== larger) return;
    event.preventDefault();
    apply(size + (event.key === larger ? 1 : -1) * (event.shiftKey ? SHIFT_STEP : STEP));
    commit();
  }

  function drag(press: PointerEvent): void {
    const reach = (event: PointerEvent) =>
      event[axis.pointer] - (target?.getBoundingClientRect()[axis.edge] ?? 0);
    // The edge keeps the distance from the pointer that it had at the press.
    const offset = target ? reach(press) - size : 0;
    breakOffDrag?.();
    breakOffDrag = startDrag(press, el, {
      bodyClasses: ["ui-splitter-dragging", axis.bodyClass],
      onMove: (event) => dragTo(reach(event) - offset),
      onEnd: commit,
    });
  }

  function dragTo(wanted: number): void {
    const { collapseThreshold: threshold, onCollapseChange } = config;
    if (onCollapseChange && typeof threshold === "number" && wanted < threshold !== isCollapsed) {
      isCollapsed = !isCollapsed;
      attempt(() => onCollapseChange(isCollapsed));
    }
    if (!isCollapsed) apply(wanted);
  }

  return {
    el,
    getSize: () => size,
    setSize(wanted) {
      apply(wanted);
      store();
    },
    reset,
    destroy() {
      breakOffDrag?.();
      el.remove();
    },
  };
}

function storedSize(key: string | undefined): number | undefined {
  const size = Number.parseInt((key && readPref(key)) ?? "", 10);
  return Number.isNaN(size) ? undefined : size;
}
