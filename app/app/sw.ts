/**
 * The web build's service worker: keeps the page's files, so that both pages open without the
 * server. Files under `assets/` have new names whenever their content changes, so their copies
 * answer first. Everything else comes from the network while there is one, because a copy may be
 * of an earlier build.
 */

import { messageOf } from "@quibra/common";
import type { FetchErrorMessage } from "./workspace/js/offline.ts";

/** The build writes this ahead of the script. */
declare const OFFLINE_CACHE: {
  /** Changes with every build, and so makes browsers install the new worker. */
  name: string;
  /** What the cache holds from the start, relative to this script. */
  files: string[];
};

interface LifecycleEvent extends Event {
  /** Keeps the worker running, and the event unfinished, until the promise settles. */
  waitUntil(work: Promise<unknown>): void;
}

interface FetchEvent extends LifecycleEvent {
  request: Request;
  respondWith(response: Promise<Response>): void;
}

/** The compiler's types for service workers contradict those for pages. */
interface ServiceWorkerScope {
  clients: {
    claim(): Promise<void>;
    matchAll(): Promise<{ postMessage(message: FetchErrorMessage): void }[]>;
  };
  skipWaiting(): Promise<void>;
  addEventListener(type: "install" | "activate", listener: (event: LifecycleEvent) => void): void;
  addEventListener(type: "fetch", listener: (event: FetchEvent) => void): void;
}

const scope = globalThis as unknown as ServiceWorkerScope;
const ROOT = new URL("./", location.href).href;
const ASSETS = new URL("assets/", ROOT).href;

scope.addEventListener("install", (event) => event.waitUntil(install()));
scope.addEventListener("activate", (event) => event.waitUntil(activate()));
scope.addEventListener("fetch", (event) => {
  const { method, url } = event.request;
  const { origin, pathname } = new URL(url);
  if (method !== "GET" || origin !== location.origin || pathname.startsWith("/api/")) return;
  event.respondWith(answer(event));
});

async function install(): Promise<void> {
  const cache = await caches.open(OFFLINE_CACHE.name);
  // The browser's own cache may still hold files of the build before.
  await cache.addAll(OFFLINE_CACHE.files.map((file) => new Request(file, { cache: "no-cache" })));
  await scope.skipWaiting();
}

async function activate(): Promise<void> {
  const names = await caches.keys();
  const others = names.filter((name) => name !== OFFLINE_CACHE.name);
  await Promise.all(others.map((name) => caches.delete(name)));
  await scope.clients.claim();
}

async function answer(event: FetchEvent): Promise<Response> {
  const { request } = event;
  const asset = request.url.startsWith(ASSETS) ? await findCopy(request) : undefined;
  if (asset) return asset;
  try {
    return await fetchAndKeep(event);
  } catch (error) {
    return (await findCopy(request)) ?? (await answerFailure(request, error));
  }
}

/** A cache that cannot be read counts as empty. */
async function findCopy(request: Request): Promise<Response | undefined> {
  try {
    const cache = await caches.open(OFFLINE_CACHE.name);
    // A page is the same file whatever its address has behind the "?".
    return await cache.match(request, { ignoreSearch: request.mode === "navigate" });
  } catch {
    return undefined;
  }
}

async function fetchAndKeep(event: FetchEvent): Promise<Response> {
  const response = await fetch(event.request);
  if (response.ok) {
    const copy = response.clone();
    const keeping = caches.open(OFFLINE_CACHE.name).then((cache) => cache.put(event.request, copy));
    // A full disk, say, is no reason to fail: the page has its answer.
    event.waitUntil(keeping.catch(() => {}));
  }
  return response;
}

async function answerFailure({ url, mode }: Request, error: unknown): Promise<Response> {
  const message: FetchErrorMessage = { type: "sw-fetch-error", url, mode, error: messageOf(error) };
  for (const client of await scope.clients.matchAll()) client.postMessage(message);
  if (mode !== "navigate") return new Response(null, { status: 408, statusText: "Network error" });
  return (await findCopy(new Request(ROOT))) ?? Response.error();
}
