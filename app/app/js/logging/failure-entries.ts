/** Builds log entries for uncaught errors, resources that failed to load and unhandled rejections. */

import type { LogEntry } from "@quibra/logger";

export function entryForError(event: Event): LogEntry {
  const { target, type } = event;
  // A resource's error event does not bubble. It gets here because `startLogCapture` listens in
  // the capture phase, and its target is the element that failed.
  if (target instanceof Element) {
    const address = read(target, "src") || read(target, "href") || "(unknown)";
    return errorEntry("resource", `failed to load ${address}`, { tag: target.tagName, type });
  }
  const { message, filename, lineno, colno, error } = event as ErrorEvent;
  const place = { filename, lineno, colno };
  // The stack is spread in, so a thrown value without one adds no `stack` key.
  return errorEntry("window", message || "error", { ...place, ...stackOf(error) });
}

export function entryForRejection({ reason }: PromiseRejectionEvent): LogEntry {
  return errorEntry("unhandledrejection", reasonText(reason), stackOf(reason));
}

function errorEntry(scope: string, msg: string, data: unknown): LogEntry {
  return { ts: new Date().toISOString(), level: "ERROR", scope, msg, data };
}

/** A promise can reject with any value, including one for which `String` throws. */
function reasonText(reason: unknown): string {
  try {
    // An error with an empty message is converted whole, as "Error", and a reason of null becomes
    // "null".
    return String((reason as { message?: unknown } | null)?.message || reason);
  } catch {
    return "error";
  }
}

function stackOf(error: unknown): { stack?: string } {
  const stack = (error as { stack?: unknown } | null | undefined)?.stack;
  return typeof stack === "string" ? { stack } : {};
}

/**
 * The `href` of an SVG element is an object, not a string, so it counts as empty and the caller
 * goes on to its next choice.
 */
function read(element: Element, property: "src" | "href"): string {
  const value: unknown = Reflect.get(element, property);
  return typeof value === "string" ? value : "";
}
