/** How much the machine can do, and whether the page uses its mobile layout. */

import { isRecord } from "@quibra/common";
import { DAY_MS } from "#js/lib/days.ts";
import { readJsonPref, writeJsonPref } from "#js/lib/prefs.ts";

declare global {
  interface Navigator {
    /** In gigabytes. Not every browser tells. */
    deviceMemory?: number;
  }
}

const TIERS = ["xl", "regular", "small"] as const;

export type DeviceTier = (typeof TIERS)[number];

const KEY = "quib_device_tier";
const MOBILE_WIDTH = "(max-width: 768px)";

const { classList: rootClasses } = document.documentElement;

let _deviceTier: DeviceTier | undefined;

/** Returns the tier that was measured last, or "regular" if that was more than a day ago. */
export function deviceTier(): DeviceTier {
  _deviceTier ??= storedTier() ?? "regular";
  return _deviceTier;
}

/** Measures the machine anew. What depends on the tier changes with the next load. */
export async function refreshDeviceTier(): Promise<void> {
  showTier(deviceTier());
  const { memGb, cpuCount } = await measure();
  const tier = tierOf(memGb, cpuCount);
  writeJsonPref(KEY, { tier, ts: Date.now(), memGb: Math.round(memGb * 10) / 10, cpuCount });
  showTier(tier);
}

/**
 * Returns whether the page uses the mobile layout, and calls `onChange` when the window's width
 * changes that. The desktop window never does, and neither does a page from this machine.
 */
export function watchLayout(
  onChange: (isMobile: boolean) => void,
  { hostname, search }: Pick<Location, "hostname" | "search"> = location,
): boolean {
  const isDesktop =
    rootClasses.contains("desktop-app") || ["localhost", "127.0.0.1"].includes(hostname);
  const isForced = !isDesktop && new URLSearchParams(search).has("mobile");
  rootClasses.toggle("force-desktop", isDesktop);
  rootClasses.toggle("force-mobile", isForced);
  if (isDesktop) return false;
  const isNarrow = matchMedia(MOBILE_WIDTH);
  isNarrow.addEventListener("change", ({ matches }) => onChange(isForced || matches));
  return isForced || isNarrow.matches;
}

function storedTier(): DeviceTier | undefined {
  const stored = readJsonPref(KEY);
  if (!isRecord(stored) || typeof stored.ts !== "number") return undefined;
  if (Date.now() - stored.ts >= DAY_MS) return undefined;
  return TIERS.find((tier) => tier === stored.tier);
}

function showTier(tier: DeviceTier): void {
  _deviceTier = tier;
  for (const each of TIERS) rootClasses.toggle(`device-tier-${each}`, each === tier);
}

/** The browser only has estimates, so the host's figures come first. */
async function measure(): Promise<{ memGb: number; cpuCount: number }> {
  try {
    const system = await globalThis.quib?.systemInfo?.();
    if (system) return { memGb: system.totalMemGb, cpuCount: system.cpuCount };
  } catch {
    // The estimates will do.
  }
  const { deviceMemory = 4, hardwareConcurrency = 2 } = navigator;
  return { memGb: deviceMemory, cpuCount: hardwareConcurrency };
}

function tierOf(memGb: number, cpuCount: number): DeviceTier {
  if (memGb >= 16 && cpuCount >= 8) return "xl";
  return memGb >= 8 || cpuCount >= 4 ? "regular" : "small";
}
