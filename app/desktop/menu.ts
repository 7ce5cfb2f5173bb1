/** Turns the menu's description into what the window draws and what each item does. */

import type { MenuView } from "./page/messages.ts";
import type { Command, Menu, MenuRole } from "./types.ts";

export type StandardItems = Partial<Record<MenuRole, Command>>;

export interface MenuLayout {
  views: MenuView[];
  /** By the numbers that the views give them. */
  commands: Command[];
}

export function layOutMenus(menus: Menu[], standard: StandardItems): MenuLayout {
  const commands: Command[] = [];
  const views = menus.map(({ label, items }) => {
    const lines = items.flatMap((item) => {
      if ("type" in item) return [null];
      const command = "role" in item ? standard[item.role] : item;
      if (!command) return [];
      const id = commands.push(command) - 1;
      const { label, shortcut, disabled } = command;
      return [{ id, label, shortcut, disabled }];
    });
    return { label, lines: lines.filter((line, at) => line ?? separates(lines, at)) };
  });
  return { views: views.filter(({ lines }) => lines.length > 0), commands };
}

/** Where items are left out, their separators go too. */
function separates(lines: unknown[], at: number): boolean {
  return Boolean(lines[at - 1]) && lines.slice(at).some(Boolean);
}
