/** Reads the update feed and fetches what it offers: over https only, and only what matches its digest. */

import { createHash } from "node:crypto";
import { createReadStream, createWriteStream } from "node:fs";
import { mkdir, rename, rm } from "node:fs/promises";
import type { IncomingMessage } from "node:http";
import { get } from "node:https";
import { dirname } from "node:path";
import { text } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";
import { parseUpdateYaml } from "../update-config.ts";

/**
 * `size` and `sha512` are the feed's claims, which `verify` holds against the bytes on disk.
 */
export interface Release {
  version: string;
  url: URL;
  size: number;
  /** In Base64. */
  sha512: string;
}

const MAX_FEED_SIZE = 1024 * 1024;
const MAX_REDIRECTS = 5;
/**
 * Limits a pause on the connection, not the whole transfer, so a slow download may take longer.
 */
const SILENCE_MS = 30_000;

/** The newest release, as the feed's `latest.yml` tells of it. */
export async function readFeed(feed: string, signal: AbortSignal): Promise<Release> {
  const address = new URL(`${feed}/latest.yml`);
  const response = await request(address, signal);
  const { version: quoted, files } = parseUpdateYaml(await text(atMost(MAX_FEED_SIZE, response)));
  // The parser leaves quotes in place, so '1.0.2' must lose them before the version is tested.
  const [version, url, sha512] = [quoted, files[0]?.url, files[0]?.sha512].map(unquote);
  const size = files[0]?.size;
  // A size of zero or NaN is refused here too, so `download` can divide by it.
  if (!version || !/^\d+\.\d+\.\d+(-beta\.\d+)?$/.test(version) || !url || !sha512 || !size) {
    throw new Error("The update feed does not name a version and a file with its size and sha512");
  }
  // A relative name resolves beside `latest.yml`; an absolute URL replaces the address altogether.
  return { version, url: new URL(url, address), size, sha512 };
}

/** The file takes its name only once it is whole and right. */
export async function download(
  release: Release,
  file: string,
  options: { signal: AbortSignal; onProgress(percent: number): void },
): Promise<void> {
  // Lies in the same folder, so the rename replaces `file` in one step and a failed attempt leaves
  // an earlier one intact.
  const unfinished = `${file}.new`;
  await mkdir(dirname(file), { recursive: true, mode: 0o700 });
  try {
    const response = await request(release.url, options.signal);
    let told: number | undefined;
    const chunks = atMost(release.size, response, (received) => {
      const percent = Math.round((100 * received) / release.size);
      // Of 1000 bytes, 504 and then 506 received tell 50 and 51; another chunk that still rounds
      // to 51 tells nothing.
      if (percent !== told) options.onProgress(percent);
      told = percent;
    });
    await pipeline(chunks, createWriteStream(unfinished, { mode: 0o600 }));
    // `atMost` stops only a surplus; a body that is too short or altered is found here.
    await verify(release, unfinished);
    await rename(unfinished, file);
  } finally {
    // After a successful rename nothing is left there, which `force` tolerates.
    await rm(unfinished, { force: true });
  }
}

/** Rejects unless the file is the release's own. */
export async function verify(release: Release, file: string): Promise<void> {
  const hash = createHash("sha512");
  let size = 0;
  // Reads in chunks, so a large archive never sits in memory whole. A missing file rejects as
  // well.
  for await (const chunk of createReadStream(file)) {
    hash.update(chunk);
    size += chunk.length;
  }
  if (size !== release.size || hash.digest("base64") !== release.sha512) {
    throw new Error("The downloaded update does not match the feed's size and sha512");
  }
}

export function requireHttps(address: URL): void {
  if (address.protocol !== "https:") throw new Error(`Updates come over https only: ${address}`);
}

async function request(address: URL, signal: AbortSignal, redirects = 0): Promise<IncomingMessage> {
  // Runs again for each redirect, so none can lead to plain http.
  requireHttps(address);
  const response = await new Promise<IncomingMessage>((resolve, reject) => {
    let answer: IncomingMessage | undefined;
    const call = get(address, { signal, timeout: SILENCE_MS }, (begun) => {
      answer = begun;
      resolve(begun);
    });
    call.on("error", reject);
    call.on("close", () => reject(new Error(`${address.host} has closed the connection`)));
    // Once the answer has begun, the promise is settled and can't reject any more. The error must
    // then go to the response, where whoever reads the body meets it.
    call.on("timeout", () =>
      (answer ?? call).destroy(new Error(`${address.host} does not answer`)),
    );
  });
  const { statusCode, headers } = response;
  if (statusCode === 200) return response;
  // The body of a redirect or an error goes unread, so its connection is let go.
  response.destroy();
  if (headers.location && redirects < MAX_REDIRECTS) {
    return request(new URL(headers.location, address), signal, redirects + 1);
  }
  throw new Error(`The update server answered ${statusCode} for ${address.pathname}`);
}

/** A server that never stops sending must not fill the memory or the disk. */
async function* atMost(
  limit: number,
  response: IncomingMessage,
  onReceived?: (bytes: number) => void,
): AsyncGenerator<Buffer> {
  let received = 0;
  for await (const chunk of response) {
    received += chunk.length;
    // Thrown before the yield, so the reader gets no more than `limit` bytes; exactly `limit` is
    // allowed.
    if (received > limit) throw new Error("The update server sent more than it should");
    onReceived?.(received);
    yield chunk;
  }
}

/**
 * Strips one pair of matching quotes; a value with a quote at one end only stays as it is.
 */
function unquote(value: string | undefined): string | undefined {
  return value?.replace(/^(["'])(.*)\1$/, "$2");
}
