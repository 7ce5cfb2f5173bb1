/**
 * The page's single tooltip. It appears when the pointer rests on an element with `data-tip` or,
 * failing that, a `title`. `data-tip-kbd` adds a shortcut.
 */

import { clamp } from "../lib/clamp.ts";
import { h, setChildren } from "../lib/dom.ts";

const SHOW_DELAY = 1500;
const HIDE_DELAY = 80;
/** The gap between the target and the tooltip, in pixels. */
const OFFSET = 8;
const WINDOW_MARGIN = 4;

let isInstalled = false;
let tooltip: HTMLElement | undefined;
/** The element whose tooltip is shown or about to be shown. */
let current: Element | undefined;
/** The title that was emptied, so that the browser does not show it as well. */
let silenced: { target: Element; title: string } | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;
let fadingIn = 0;

/** Installs the listeners. Does nothing on a second call or on a device that cannot hover. */
export function initTooltips(): void {
  if (isInstalled) return;
  isInstalled = true;
  if (matchMedia("(hover: none)").matches && !matchMedia("(pointer: fine)").matches) return;
  document.addEventListener("pointerover", enter, { passive: true });
  document.addEventListener("pointerout", leave, { passive: true });
  document.addEventListener("pointerdown", hideTooltip, { passive: true, capture: true });
  document.addEventListener("scroll", hideTooltip, { passive: true, capture: true });
  document.addEventListener("keydown", ({ key }) => key === "Escape" && hideTooltip(), {
    passive: true,
  });
  window.addEventListener("blur", hideTooltip);
}

/** Hides the tooltip immediately. Call it when you remove an element that may be showing one. */
export function hideTooltip(): void {
  clearTimeout(timer);
  cancelAnimationFrame(fadingIn);
  restoreTitle();
  tooltip?.removeAttribute("data-visible");
  tooltip?.setAttribute("aria-hidden", "true");
  current = undefined;
}

function enter(event: PointerEvent): void {
  const target = event.pointerType === "touch" ? undefined : targetOf(event.target);
  if (!target || target === current) return;
  if (target.matches('[disabled], [aria-disabled="true"]')) return;
  current = target;
  after(SHOW_DELAY, () => show(target));
}

function leave({ relatedTarget }: PointerEvent): void {
  if (!current || (relatedTarget instanceof Node && current.contains(relatedTarget))) return;
  // Otherwise a pointer that comes straight back would find its target current and start no timer.
  current = undefined;
  after(HIDE_DELAY, hideTooltip);
}

function after(delay: number, action: () => void): void {
  clearTimeout(timer);
  timer = setTimeout(action, delay);
}

function targetOf(entered: EventTarget | null): Element | undefined {
  let element = entered instanceof Element ? entered : null;
  for (; element && element !== document.body; element = element.parentElement) {
    if (element.hasAttribute("data-tip") || titleOf(element)) return element;
  }
  return undefined;
}

function titleOf(element: Element): string | null {
  return element.getAttribute("title") || (silenced?.target === element ? silenced.title : null);
}

function show(target: Element): void {
  const label = target.getAttribute("data-tip") || titleOf(target);
  // The target may have been re-rendered while the pointer was resting on it.
  if (!label || !target.isConnected) {
    hideTooltip();
    return;
  }
  restoreTitle();
  const title = target.getAttribute("title");
  if (title) {
    silenced = { target, title };
    target.setAttribute("title", "");
  }

  tooltip ??= h("div", { class: "quib-tooltip quib-cut", role: "tooltip" });
  const el = tooltip;
  const shortcut = target.getAttribute("data-tip-kbd") || null;
  setChildren(el, label, shortcut && h("span", { class: "quib-tooltip__kbd" }, shortcut));
  el.setAttribute("aria-hidden", "false");
  el.removeAttribute("data-visible");
  if (!el.isConnected) document.body.append(el);
  place(el, target.getBoundingClientRect());
  fadingIn = requestAnimationFrame(() => el.setAttribute("data-visible", "true"));
}

function place(el: HTMLElement, target: DOMRect): void {
  const { width, height } = el.getBoundingClientRect();
  const above = target.top - height - OFFSET;
  // The desktop window's menu bar covers the top of the page.
  const menuBar =
    Number.parseFloat(getComputedStyle(el).getPropertyValue("--menu-bar-height")) || 0;
  const top = above < menuBar + WINDOW_MARGIN ? target.bottom + OFFSET : above;
  const centred = target.left + (target.width - width) / 2;
  const left = clamp(centred, WINDOW_MARGIN, window.innerWidth - width - WINDOW_MARGIN);
  el.style.setProperty("--tip-x", `${Math.round(left)}px`);
  el.style.setProperty("--tip-y", `${Math.round(top)}px`);
}

/** Restores the emptied title, unless a new one has been set in the meantime. */
function restoreTitle(): void {
  if (silenced?.target.getAttribute("title") === "") {
    silenced.target.setAttribute("title", silenced.title);
  }
  silenced = undefined;
}
