/** The page's side of the offline cache, which the service worker `sw.ts` keeps for the web build. */

/** What the worker tells its pages about a request that failed and of which it has no copy. */
export interface FetchErrorMessage {
  type: "sw-fetch-error";
  url: string;
  mode: RequestMode;
  error: string;
}

const UPDATE_CHECK_MS = 3_600_000;

/**
 * Registers the worker, except in the desktop window, whose files come from the host. Calls
 * `onUpdate` when the server has a newer build than the one that this page runs.
 */
export function registerOfflineCache(onUpdate: () => void): void {
  if (globalThis.quib || !("serviceWorker" in navigator)) return;
  const { serviceWorker } = navigator;
  serviceWorker.addEventListener("controllerchange", async () => {
    if (!(await isCurrent())) onUpdate();
  });
  serviceWorker.addEventListener("message", ({ data }: MessageEvent<FetchErrorMessage>) => {
    if (data.type !== "sw-fetch-error") return;
    console.warn(`[SW] Fetch error: ${data.error} (${data.mode}) ${data.url}`);
  });
  serviceWorker.register("sw.js").then(
    (registration) => {
      setInterval(() => registration.update().catch(() => {}), UPDATE_CHECK_MS);
    },
    () => {
      // Without the worker, the page only needs its server.
    },
  );
}

/**
 * Whether this page belongs to the worker's build. It does on a first visit, and after a load that
 * has brought the new build itself. The worker's cache is the newest one: it deletes the others, but
 * only after it has taken control.
 */
async function isCurrent(): Promise<boolean> {
  const own = document.querySelector<HTMLMetaElement>("meta[name=offline-cache]");
  return own !== null && (await caches.keys()).at(-1) === own.content;
}
