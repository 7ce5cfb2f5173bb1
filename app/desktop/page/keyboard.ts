/** Leads keys to the menu, after the page has had its choice of them. */

import { isBrowserKey, isEditingKey, isShortcut } from "./keys.ts";
import type { MenuBar } from "./menu-bar.ts";
import type { CommandView } from "./messages.ts";

export interface KeyboardOptions {
  isMac: boolean;
  bar: MenuBar;
  commands(): CommandView[];
  run(id: number): void;
}

export function followKeyboard({ isMac, bar, commands, run }: KeyboardOptions): void {
  /** Alt is down, and nothing else was pressed since. */
  let altAlone = false;

  function takeShortcut(event: KeyboardEvent): boolean {
    const command = commands().find(
      ({ shortcut, disabled }) =>
        shortcut !== undefined && !disabled && isShortcut(event, shortcut, isMac),
    );
    if (command && !event.repeat) {
      bar.leave();
      run(command.id);
    }
    return command !== undefined;
  }

  function takeMenuKey(event: KeyboardEvent): boolean {
    // With Shift, it opens the context menu of what has the focus.
    if (event.key === "F10" && !event.shiftKey) bar.enter();
    else if (isMac || !event.altKey || event.ctrlKey) return false;
    else if (event.key !== "Alt") return bar.openByLetter(event);
    return true;
  }

  function takeLeftKey(event: KeyboardEvent): void {
    if (event.defaultPrevented || event.isComposing || isEditingKey(event, isMac)) return;
    if (takeMenuKey(event) || takeShortcut(event) || isBrowserKey(event, isMac)) {
      event.preventDefault();
    }
  }

  const onKeyDown = (event: KeyboardEvent) => {
    window.removeEventListener("keydown", takeLeftKey);
    // The page's scripts can't press the menu's keys.
    if (!event.isTrusted) return;
    // With Shift it changes the keyboard's language on many systems.
    altAlone = event.key === "Alt" && !event.shiftKey && !isMac;
    if (bar.isActive()) {
      event.preventDefault();
      event.stopImmediatePropagation();
      if (!takeShortcut(event)) bar.steer(event);
      return;
    }
    // Added anew for each key, it comes after all listeners of the page.
    window.addEventListener("keydown", takeLeftKey);
  };

  const onKeyUp = (event: KeyboardEvent) => {
    if (event.key !== "Alt" || !altAlone) return;
    altAlone = false;
    if (bar.isActive()) bar.leave();
    else bar.enter();
  };
  const forgetAlt = () => {
    altAlone = false;
  };

  /** Control with the wheel would zoom as the browser does, on top of the menu's zoom. */
  const holdZoom = (event: WheelEvent) => {
    if (event.ctrlKey) event.preventDefault();
  };
  const followControl = (event: KeyboardEvent) => {
    // A listener that may hold the wheel slows all scrolling, so it is there for that time only.
    if (event.ctrlKey) window.addEventListener("wheel", holdZoom, { passive: false });
    else window.removeEventListener("wheel", holdZoom);
  };

  window.addEventListener("keydown", onKeyDown, true);
  window.addEventListener("keyup", onKeyUp, true);
  window.addEventListener("keydown", followControl, true);
  window.addEventListener("keyup", followControl, true);
  window.addEventListener("mousedown", forgetAlt, true);
  window.addEventListener("blur", forgetAlt);
}
