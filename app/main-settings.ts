/** What the host remembers between runs: its settings, the window's place, the day of the first run. */

import { join } from "node:path";
import { isRecord } from "@quibra/common";
import type { DesktopWindow, Rect } from "./desktop/types.ts";
import { readJson, tryWriteJson } from "./lib/json-file.ts";
import { userDataFolder } from "./lib/paths.ts";
import { createLogger } from "./logger.ts";

export interface MainSettings {
  /** "off" starts no periodic update checks. */
  autoUpdate?: unknown;
  cloudKitApiToken?: string | null;
  cloudKitEnvironment?: string;
  /** The account that invitations are sent from. */
  referralMail?: unknown;
  /** Whatever else the page has asked to keep. */
  [key: string]: unknown;
}

export const MIN_WIDTH = 900;
export const MIN_HEIGHT = 500;

const log = createLogger("Settings");
const fileFor = (name: string) => join(userDataFolder(), name);
const settingsFile = fileFor("settings.json");
const boundsFile = fileFor("window-bounds.json");
const installDateFile = fileFor("install-date.json");

export function loadMainSettings(): MainSettings {
  const value = readJson(settingsFile, (error) => {
    log.error("Failed to load settings", { error: error.message });
  });
  return isRecord(value) ? value : {};
}

export function saveMainSettings(settings: MainSettings): void {
  const onFailure = (error: string) => log.error("Failed to save settings", { error });
  // One from an earlier version may still hold a mail password.
  tryWriteJson(settingsFile, settings, onFailure, { mode: 0o600 });
}

/** The window's saved place, if it is one to open a window at. */
export function loadWindowBounds(): Rect | undefined {
  const value = readJson(boundsFile);
  if (!isRecord(value)) return undefined;
  const { x, y, width, height } = value;
  if (!isFiniteNumber(x) || !isFiniteNumber(y)) return undefined;
  if (!isFiniteNumber(width) || !isFiniteNumber(height)) return undefined;
  if (width < MIN_WIDTH || height < MIN_HEIGHT) return undefined;
  return { x, y, width, height };
}

export function saveWindowBounds(
  window: Pick<DesktopWindow, "getBounds" | "isDestroyed" | "isMinimized"> | undefined,
): void {
  if (!window || window.isDestroyed() || window.isMinimized()) return;
  // After a failure the window opens at its default place next time.
  tryWriteJson(boundsFile, window.getBounds(), undefined, { indent: 0 });
}

/** When the application first ran, in milliseconds since 1970. */
export function getInstallDate(): number {
  const stored = readJson(installDateFile);
  const date = isRecord(stored) ? Date.parse(String(stored.date)) : Number.NaN;
  if (!Number.isNaN(date)) return date;
  const now = new Date();
  const onFailure = (error: string) => log.warn("Could not write install-date.json", { error });
  tryWriteJson(installDateFile, { date: now.toISOString() }, onFailure, { indent: 0 });
  return now.getTime();
}

function isFiniteNumber(value: unknown): value is number {
  return Number.isFinite(value);
}
