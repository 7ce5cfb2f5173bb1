/** Finds the picture of a recurring charge among the merchants' and categories' icons. */

import { ICON_BASE, iconUrl, resolveCategoryIconSlug } from "#js/merchant-icons.ts";
import type { BillEntry } from "../model/bills.ts";
import { _merchantIconSlug } from "../model/row-icons.ts";

/** A shorter key can occur in any word by chance, as "ea" does in "health". */
const LEAST_KEY_LENGTH = 5;

let loading: Promise<readonly string[]> | undefined;

/** Returns the names of all icons. They are fetched once; after a failure there are none. */
export function _loadIcons(): Promise<readonly string[]> {
  loading ??= fetchNames().catch(() => []);
  return loading;
}

/** Returns undefined for a bill that has neither a known merchant nor a category with an icon. */
export function _iconUrl(
  { desc, cat, sub }: Pick<BillEntry, "desc" | "cat" | "sub">,
  names: readonly string[],
): string | undefined {
  if (!desc) return undefined;
  return iconUrl(
    _merchantIconSlug(desc, "", "") ?? nameIn(desc, names) ?? resolveCategoryIconSlug(cat, sub),
  );
}

async function fetchNames(): Promise<string[]> {
  const response = await fetch(`${ICON_BASE}.json`);
  return response.ok ? Object.keys(await response.json()) : [];
}

/** Returns the first merchant that the description names, or whose name it seems to begin. */
function nameIn(desc: string, names: readonly string[]): string | undefined {
  const lowered = desc.toLowerCase();
  const letters = lettersOf(lowered);
  if (!letters) return undefined;
  const words = new Set([...lowered.split(/[^a-z0-9]+/), ...lowered.split(/\s+/).map(lettersOf)]);
  const start = letters.slice(0, 5);
  return names.find((name) => {
    if (/^(cat|sub)-/.test(name)) return false;
    if (name.length < LEAST_KEY_LENGTH) return words.has(name);
    return letters.includes(name) || name.includes(start);
  });
}

function lettersOf(text: string): string {
  return text.replace(/[^a-z0-9]/g, "");
}
