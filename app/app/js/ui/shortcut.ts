/** Parses shortcuts such as "⌘1" or "ctrl+shift+k" and matches key presses against them. */

export interface Shortcut {
  meta: boolean;
  ctrl: boolean;
  shift: boolean;
  alt: boolean;
  /** The key's name in lower case. */
  key: string;
}

const MODIFIERS = [
  ["meta", "⌘", ["cmd", "meta", "command"]],
  ["ctrl", "⌃", ["ctrl"]],
  ["shift", "⇧", ["shift"]],
  ["alt", "⌥", ["alt", "opt", "option"]],
] as const;

/** Returns null if the text is empty or names only modifiers. */
export function parseShortcut(text: string | null | undefined): Shortcut | null {
  const [, glyphs = "", rest = ""] = /^([⌘⌃⇧⌥]*)(.*)$/s.exec(text ?? "") ?? [];
  const shortcut = { meta: false, ctrl: false, shift: false, alt: false, key: "" };
  for (const [modifier, glyph] of MODIFIERS) shortcut[modifier] = glyphs.includes(glyph);
  for (const word of rest.toLowerCase().match(/[^\s+]+/g) ?? []) {
    const [modifier] = MODIFIERS.find(([, , names]) => names.some((name) => name === word)) ?? [];
    if (modifier) shortcut[modifier] = true;
    else shortcut.key = word;
  }
  return shortcut.key ? shortcut : null;
}

export function matchesShortcut(event: KeyboardEvent, shortcut: Shortcut): boolean {
  const sameModifiers = MODIFIERS.every(([name]) => event[`${name}Key`] === shortcut[name]);
  return sameModifiers && event.key.toLowerCase() === shortcut.key;
}
