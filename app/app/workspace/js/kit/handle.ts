/** A handle that resizes what lies beside it, by dragging or with the arrow keys. */

import { h } from "#js/lib/dom.ts";
import { startDrag } from "#js/lib/drag.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import style from "#js/ui/splitter.css?inline";

/** A vertical handle changes a width, and a horizontal one a height. */
type Orientation = "vertical" | "horizontal";

/** All sizes are in pixels. */
export interface HandleOptions {
  getSize(): number;
  /** Gets any size, also one that is too small or too large. */
  resize(size: number): void;
  onEnd?(): void;
}

const AXES = {
  vertical: {
    position: "clientX",
    keys: ["ArrowLeft", "ArrowRight"],
    bodyClass: "ui-splitter-dragging-v",
  },
  horizontal: {
    position: "clientY",
    keys: ["ArrowUp", "ArrowDown"],
    bodyClass: "ui-splitter-dragging-h",
  },
} as const;

const STEP = 10;

export function createHandle(id: string, label: string, orientation: Orientation): HTMLElement {
  return h("div", {
    id,
    class: `ui-splitter orient-${orientation}`,
    role: "separator",
    tabindex: 0,
    "aria-label": label,
    "aria-orientation": orientation,
    "aria-valuenow": 0,
  });
}

/** While the size changes, the handle has the class "dragging". */
export function wireHandle(handle: HTMLElement, { getSize, resize, onEnd }: HandleOptions): void {
  addStyleOnce("ui-splitter-base-styles-v1", style);
  const axis = AXES[handle.ariaOrientation === "vertical" ? "vertical" : "horizontal"];

  handle.addEventListener("focus", tellSize);
  handle.addEventListener("pointerdown", (press) => {
    if (press.button !== 0) return;
    const start = getSize();
    handle.classList.add("dragging");
    startDrag(press, handle, {
      bodyClasses: ["ui-splitter-dragging", axis.bodyClass],
      onMove: (event) => resize(start + event[axis.position] - press[axis.position]),
      onEnd: end,
    });
  });
  handle.addEventListener("keydown", (event) => {
    const [smaller, larger] = axis.keys;
    if (event.key !== smaller && event.key !== larger) return;
    event.preventDefault();
    handle.classList.add("dragging");
    resize(getSize() + (event.key === larger ? STEP : -STEP));
    end();
  });

  function end(): void {
    tellSize();
    handle.classList.remove("dragging");
    onEnd?.();
  }

  function tellSize(): void {
    handle.ariaValueNow = String(Math.round(getSize()));
  }
}
