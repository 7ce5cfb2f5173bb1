/** Toasts in the lower right corner of the page. The newest is on top. */

import { button, type Child, classes, h } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { type TextTable, textTable } from "./text-table.ts";

export interface ToastContent {
  title: string;
  body?: string;
  table?: TextTable;
  /** "info", "warn" or "error" choose the icon and its colour. Without it there is no icon. */
  severity?: string;
  /** The glyph, if it is not that of the severity. */
  glyph?: string;
  /** Ends the toast and then runs. */
  action?: { label: string; run(): void };
  /** In milliseconds. Without it the toast stays until the user closes it. */
  duration?: number;
  className?: string;
}

export const TOAST_DURATION = 5000;

const GLYPHS = new Map([
  ["warn", "alert-triangle"],
  ["error", "alert-circle"],
]);

export const notifToastWrap = h("div", { id: "notifToastWrap" });

const timers = new WeakMap<Element, ReturnType<typeof setTimeout>>();

/** Shows a notice for a moment. It stays in the notification centre. */
export function _showToast(
  notice: Pick<ToastContent, "severity" | "title" | "body" | "table">,
): void {
  const { severity, title, body, table } = notice;
  showToast({ severity, title, body, table, duration: TOAST_DURATION });
}

export function showToast(content: ToastContent): HTMLElement {
  const { title, body, table, severity, glyph, action, duration, className } = content;
  const isUrgent = severity === "error" || severity === "warn";
  const toast = h(
    "div",
    { class: classes("notif-toast", className), role: isUrgent ? "alert" : "status" },
    severity !== undefined && severityIcon(severity, glyph),
    noticeText(title, body, table),
    action &&
      button(
        {
          class: "quib-btn",
          onclick() {
            _dismissToast(toast);
            action.run();
          },
        },
        action.label,
      ),
    closeButton("Dismiss notification", () => _dismissToast(toast)),
  );
  notifToastWrap.prepend(toast);
  drawIcons(toast);
  if (duration)
    timers.set(
      toast,
      setTimeout(() => _dismissToast(toast), duration),
    );
  return toast;
}

export function _dismissToast(toast: HTMLElement): void {
  clearTimeout(timers.get(toast));
  if (!toast.isConnected || toast.classList.contains("is-leaving")) return;
  toast.inert = true;
  toast.classList.add("is-leaving");
  // Without motion there is no animation whose end could be waited for.
  void Promise.allSettled(toast.getAnimations().map(({ finished }) => finished)).then(() =>
    toast.remove(),
  );
}

export function severityIcon(severity: string, glyph?: string): HTMLElement {
  const isKnown = GLYPHS.has(severity);
  return h(
    "span",
    { class: `notif-icon notif-icon--${isKnown ? severity : "info"}` },
    icon(glyph ?? GLYPHS.get(severity) ?? "info"),
  );
}

/** The text of a notice, for its toast and for the list. */
export function noticeText(title: string, body?: Child, table?: TextTable): HTMLElement {
  return h(
    "div",
    { class: "notif-text" },
    h("div", { class: "notif-title" }, title),
    table && h("div", { class: "notif-table", tabindex: 0 }, textTable(table)),
    body !== undefined && body !== "" && h("div", { class: "notif-body" }, body),
  );
}

export function closeButton(label: string, onclick: () => void): HTMLButtonElement {
  return button({ class: "quib-clear notif-close", "aria-label": label, onclick }, "×");
}
