/**
 * The application's frame: brings the page up, and mounts the view that the
 * address names into the main area, one at a time.
 */

// The household's messages arrive from the start, whichever view is shown.
import "#js/family-chat/index.ts";
import { loadDemoDataset } from "#js/import/restore.ts";
import { attempt } from "#js/lib/attempt.ts";
import { createHeldRefresh } from "#js/lib/held-refresh.ts";
import { topOverlay } from "#js/lib/overlays.ts";
import { loadInitialDensity } from "#js/ui/density.ts";
import type { Sidebar } from "#js/ui/sidebar.ts";
import { showToast, type Toast } from "#js/ui/toast.ts";
import { hideTooltip, initTooltips } from "#js/ui/tooltip.ts";
import { setState, state } from "./app-state.ts";
import { loadInitialPagerInfo, loadInitialTheme } from "./appearance.ts";
import { type ShellCommands, showPalette, wireKeyboard, wireMenu } from "./chrome/commands.ts";
import { createNavHistory } from "./chrome/nav-history.ts";
import { mountSidebar } from "./chrome/sidebar.ts";
import { mountTopBar, type ShellTopBar, wireWindowFocus } from "./chrome/top-bar.ts";
import { markAutoImportReady, startAutoImport } from "./data/auto-import.ts";
import {
  applyDovetMigration,
  checkAndRecoverBackup,
  countTransactions,
  type RecoveryNotice,
} from "./data/store-adapter.ts";
import { wireFileDrop } from "./file-drop.ts";
import { runPrefsMigrations } from "./prefs-migrate.ts";
import { createRouter } from "./router.ts";
import { recordSearch } from "./search-history.ts";
import { watchUpdates } from "./update-status.ts";
import type { ViewHandle } from "./view.ts";
import { VIEW_HAS_TABLE, VIEWS } from "./view-table.ts";

declare global {
  /** Set by a web build that shows the application with sample data. */
  var QUIBRA_DEMO: boolean | undefined;

  interface QuibNamespace {
    shell?: typeof shell;
    applyDovetMigration?: typeof applyDovetMigration;
  }
}

let topBar: ShellTopBar | undefined;
let sidebar: Sidebar | undefined;
let current: { id: string; handle: ViewHandle } | undefined;
let recoveryToast: Toast | undefined;

const router = createRouter({
  routes: VIEWS.map(({ id }) => id),
  fallback: "home",
  onChange: ({ view, params }) => mountView(view, params),
});
const { trackNav, navBack, navFwd } = createNavHistory({
  go: router.go,
  onChange: (canGoBack, canGoForward) => topBar?.showHistory(canGoBack, canGoForward),
});
const heldRefresh = createHeldRefresh(showStoredChanges, mustRefreshWait);

const commands: ShellCommands = {
  go: router.go,
  navBack,
  navFwd,
  toggleNav: () => sidebar?.toggle(),
  openPalette: () => showPalette(commands),
  refresh: heldRefresh.request,
  focusSearch: () => topBar?.focusSearch(),
};

/** For a look from the developer console, which finds it as `Quib.shell`. */
export const shell = {
  router,
  state,
  toggleNav: commands.toggleNav,
  openPalette: commands.openPalette,
  get sidebar() {
    return sidebar;
  },
};

/** Called once, by the entry page. */
export function boot(): void {
  // First of all: what the views ask of the store waits behind it.
  void checkAndRecoverBackup(showRecovery);
  runPrefsMigrations();
  loadInitialTheme();
  loadInitialDensity();
  loadInitialPagerInfo();
  initTooltips();
  topBar = mountTopBar(commands);
  sidebar = mountSidebar(router.go);
  // Ahead of the router, so that files which arrive while the page starts are not lost.
  startAutoImport({ onRefresh: heldRefresh.request });
  watchUpdates();
  preloadDemoIfEmpty().catch((error) => console.error("[demo-preload]", error));
  router.start();
  wireKeyboard(commands);
  wireMenu(commands);
  wireFileDrop(() => router.go("import"));
  wireWindowFocus();
  // Nothing else calls these two, so a build would leave them out.
  globalThis.Quib ??= {};
  Object.assign(globalThis.Quib, { shell, applyDovetMigration });
  markAutoImportReady();
}

/** Switches the main area to a view. */
export function mountView(id: string, params: Record<string, string> = {}): void {
  const main = document.getElementById("main");
  if (!main) return;
  const view = VIEWS.find((entry) => entry.id === id);
  if (!view) {
    console.warn("[shell] unknown view", id);
    return;
  }
  const { label, module } = view;
  if ("redirect" in module) {
    // It stays out of the history: Back would come to it, and be sent forward again.
    router.redirect(...module.redirect);
    return;
  }
  attempt(() => current?.handle.unmount?.(), "[shell] unmount failed");
  if (current && current.id !== id) leaveSearch(current.id);
  heldRefresh.cancel();
  hideTooltip();
  main.replaceChildren();
  setState({ view: id });
  sidebar?.setActiveSection(id);
  topBar?.setCrumb(label);
  topBar?.showSearch(VIEW_HAS_TABLE.has(id));
  trackNav(id);
  // A mount that throws leaves nothing to unmount.
  current = { id, handle: {} };
  const context = { params, navigate: router.go, refresh: heldRefresh.request };
  current.handle = module.mount(main, context);
}

/** Remounts the view at once, without the route's parameters. */
export function refreshCurrentView(): void {
  if (current) mountView(current.id);
}

function showStoredChanges(): void {
  if (current?.handle.reload) current.handle.reload();
  else refreshCurrentView();
}

/** Only a remount has to wait, because it discards whatever the user is working on. */
function mustRefreshWait(): boolean {
  if (current?.handle.reload) return false;
  const isTyping = document.activeElement?.matches("main#main :read-write");
  const isViewBusy = current?.handle.isBusy?.();
  return Boolean(isTyping || isViewBusy || state.selection.size > 0 || topOverlay());
}

/** A search belongs to its view: leaving remembers it there and starts the next view without one. */
function leaveSearch(viewId: string): void {
  const [text] = state.filters;
  if (text === undefined) return;
  recordSearch(viewId, text);
  setState({ filters: [] });
}

/** Each notice takes the place of the one before. Only good news goes by itself. */
function showRecovery({ state, message }: RecoveryNotice): void {
  recoveryToast?.dismiss();
  recoveryToast = showToast(message, {
    type: state === "failed" ? "error" : "info",
    duration: state === "restored" ? 8000 : 0,
  });
}

async function preloadDemoIfEmpty(): Promise<void> {
  if (globalThis.QUIBRA_DEMO !== true || (await countTransactions()) > 0) return;
  console.log("[demo-preload] empty IDB — fetching family-v2.json");
  const { transactions, accounts } = await loadDemoDataset();
  console.log(`[demo-preload] imported ${transactions} tx, ${accounts} accounts`);
  refreshCurrentView();
}
