/**
 * What the window does around the page: runs in a world of its own beside the
 * page's scripts, which can't see it. Sent into the page as text.
 */

import { limitContextMenu } from "./context-menu.ts";
import { element } from "./element.ts";
import { askFolder } from "./folder-dialog.ts";
import { followKeyboard } from "./keyboard.ts";
import { createMenuBar } from "./menu-bar.ts";
import { showMessage } from "./message-box.ts";
import type { CommandView, FrameCalls, FrameMessage, FrameOptions } from "./messages.ts";
import { openSurface } from "./surface.ts";

export default function watchFrame(options: FrameOptions): void {
  const send: unknown = Reflect.get(globalThis, options.binding);
  // In an embedded frame `window.top` is another window, so menus and dialogs are set up for the
  // top document alone.
  if (typeof send !== "function" || window.top !== window) return;
  const post = (message: FrameMessage) => send(JSON.stringify(message));

  const darkColours = matchMedia("(prefers-color-scheme: dark)");
  const tellAppearance = () => post({ type: "appearance", dark: darkColours.matches });
  darkColours.addEventListener("change", tellAppearance);
  // The change event reports only later switches, so the present state is sent once here.
  tellAppearance();

  const { isMac } = options;
  const run = (id: number) => post({ type: "command", id });
  const bar = createMenuBar(isMac, run);
  const messages = element("div", {});
  const folders = element("div", {});
  let commands: CommandView[] = [];
  // The keyboard gets a function, not the array, because `setMenus` replaces `commands` as a
  // whole.
  followKeyboard({ isMac, bar, commands: () => commands, run });
  followLinks((url) => post({ type: "link", url }));
  if (!options.developerMode) limitContextMenu(messages, folders);
  openSurface(options, bar.el, messages, folders);

  const calls: FrameCalls = {
    setMenus(menus) {
      // Null lines are separators and carry no command.
      commands = menus.flatMap(({ lines }) => lines.filter((line) => line !== null));
      bar.setMenus(menus);
    },
    showMessage: (message) => showMessage(messages, message),
    chooseFiles,
    // `askFolder` replaces everything in its container, so messages have one of their own.
    askFolder: (folder) => askFolder(folders, folder),
  };
  // The calls must be in place before "ready" is posted, or a host that answers at once would find
  // no receiver.
  Object.assign(globalThis, { [options.receiver]: calls });
  post({ type: "ready" });

  window.addEventListener("DOMContentLoaded", () => {
    // The window shows the icon of its page.
    for (const link of document.querySelectorAll("link[rel~=icon]")) link.remove();
    document.head.append(element("link", { rel: "icon", href: options.icon }));
  });
}

/** Links that lead away from the site, by any button or key, open in the system browser. */
function followLinks(openExternal: (url: string) => void): void {
  const followLink = (event: MouseEvent) => {
    // A click that the page has handled itself is left alone, and button 2 only opens the context
    // menu.
    if (event.defaultPrevented || event.button === 2) return;
    const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement);
    if (!link?.href || link.hasAttribute("download")) return;
    // Scheme, host and port must all match. A `mailto:` link has the origin "null", so on an
    // ordinary web page it counts as leading away.
    const staysHere = new URL(link.href, location.href).origin === location.origin;
    const isPlain = event.button === 0 && !(event.ctrlKey || event.metaKey || event.shiftKey);
    // The browser follows a plain click within the site itself. With Control held or a `target`
    // set, the same link is loaded in this window instead, and a middle click on it does nothing.
    if (staysHere && isPlain && !link.target) return;
    event.preventDefault();
    if (!staysHere) openExternal(link.href);
    // There is no second window for it.
    else if (event.button === 0) location.assign(link.href);
  };
  window.addEventListener("click", followLink);
  // Buttons other than the main one raise `auxclick` instead of `click`.
  window.addEventListener("auxclick", followLink);
}

function chooseFiles(accept: string, multiple: boolean): Promise<File[]> {
  const input = element("input", { type: "file", accept });
  input.multiple = multiple;
  return new Promise((resolve) => {
    input.addEventListener("change", () => resolve([...(input.files ?? [])]));
    // Closing the picker without a choice raises no change event, so without this the promise
    // would stay pending.
    input.addEventListener("cancel", () => resolve([]));
    input.click();
  });
}
