/** The user's list of note folders, kept in `document-roots.json`. */

import { randomUUID } from "node:crypto";
import { join } from "node:path";
import { type DocumentRoot, isRecord, messageOf } from "@quibra/common";
import type { Desktop } from "../desktop/types.ts";
import { keepBeforeWrite, readJson, writeJson } from "../lib/json-file.ts";

type Machine = Pick<Desktop, "platform" | "paths">;

/** Paths are in the home folder. */
const DOCUMENTS = { label: "Documents", path: "Documents/quib" };
const MAC_CLOUD_DRIVES = [
  { label: "iCloud Drive", path: "Library/Mobile Documents/com~apple~CloudDocs/quib" },
  { label: "Google Drive", path: "Library/CloudStorage", glob: "GoogleDrive-*/My Drive/quib" },
  { label: "OneDrive", path: "Library/CloudStorage", glob: "OneDrive-*/quib" },
];

const fileOf = ({ paths }: Machine) => join(paths.userData, "document-roots.json");

/** The stored roots, as they stand; where there are none, the platform's usual ones, which are stored then. */
export function loadRoots(machine: Machine): DocumentRoot[] {
  const stored = readJson(fileOf(machine));
  if (isRecord(stored) && Array.isArray(stored.roots)) {
    return stored.roots
      .filter(isRecord)
      .map((root) => ({ ...root, recursive: root.recursive !== false }) as DocumentRoot);
  }
  keepBeforeWrite(fileOf(machine));
  const roots = defaultRoots(machine);
  try {
    saveRoots(machine, roots);
  } catch (error) {
    console.error("[DocWatcher] default roots not saved", messageOf(error));
  }
  return roots;
}

export function saveRoots(machine: Machine, roots: DocumentRoot[]): void {
  writeJson(fileOf(machine), { version: 1, roots });
}

export function normaliseRoots(roots: unknown[]): DocumentRoot[] {
  return roots.filter(isRecord).map((root) => ({
    id: String(root.id || randomUUID()),
    label: String(root.label || "Untitled"),
    path: String(root.path ?? ""),
    glob: root.glob ? String(root.glob) : null,
    enabled: root.enabled !== false,
    recursive: root.recursive !== false,
    isDefault: Boolean(root.isDefault),
  }));
}

function defaultRoots({ platform, paths }: Machine): DocumentRoot[] {
  const places = platform === "darwin" ? [...MAC_CLOUD_DRIVES, DOCUMENTS] : [DOCUMENTS];
  return normaliseRoots(
    places.map((place) => ({ ...place, path: join(paths.home, place.path), isDefault: true })),
  );
}
