/** Where updates lie, how a feed describes them, and how versions are counted. */

import { UPDATE_FEED as R2_BASE } from "@quibra/common/build-settings";

export { R2_BASE };

/** Values are the text that stands in the feed, quotes and all. */
export interface UpdateInfo {
  files: { url: string; sha512?: string; size?: number }[];
  version?: string;
  sha512?: string;
  path?: string;
  releaseDate?: string;
}

const FEED_NAMES: Partial<Record<NodeJS.Platform, string>> = { darwin: "mac", win32: "win" };

/** Each system has its own feed: a release holds machine code. */
export function getFeedURL(platform: NodeJS.Platform = process.platform): string {
  return `${R2_BASE}/update/${FEED_NAMES[platform] ?? platform}`;
}

export function getDownloadURL(filename: string): string {
  return `${R2_BASE}/${filename}`;
}

export function parseUpdateYaml(text: string): UpdateInfo {
  const info: UpdateInfo = { files: [] };
  for (const line of text.split("\n")) {
    const [, key, rest = ""] = /^(- url|\w+):(.*)/s.exec(line.trim()) ?? [];
    const value = rest.trim();
    const file = line.startsWith(" ") ? info.files.at(-1) : undefined;
    if (key === "- url") info.files.push({ url: value });
    else if (file && key === "sha512") file.sha512 = value;
    else if (file && key === "size") file.size = Number.parseInt(value, 10);
    else if (isReleaseField(key) && !/^[ \t]/.test(line)) info[key] = value;
  }
  return info;
}

function isReleaseField(key = ""): key is Exclude<keyof UpdateInfo, "files"> {
  return ["version", "sha512", "releaseDate", "path"].includes(key);
}

/** Positive when `a` is the newer one. Betas count with the builds: 1.0.0-beta.32 follows 1.0.31. */
export function compareVersions(a: string, b: string): number {
  const [first, second] = [numbersOf(a), numbersOf(b)];
  return [0, 1, 2].map((at) => (first[at] ?? 0) - (second[at] ?? 0)).find(Boolean) ?? 0;
}

function numbersOf(version: string): number[] {
  return version
    .replace(/^(\d+\.\d+\.)\d+-beta\.(\d+)$/, "$1$2")
    .split(".")
    .map(Number);
}

export function decrementVersion(version: string): string {
  const [, beginning, last] = /^(\d+\.\d+\.|.*-beta\.)(\d+)$/.exec(version) ?? [];
  if (!(Number(last) > 0)) throw new Error(`Cannot decrement: ${version}`);
  return `${beginning}${Number(last) - 1}`;
}
