/**
 * The application's frame: brings the page up, and mounts the view that the
 * address names into the main area, one at a time.
 */

import { attempt } from "../../js/lib/attempt.ts";
import { showToast, type Toast } from "../../js/ui/toast.ts";
import { initTooltips } from "../../js/ui/tooltip.ts";
import { setState, state } from "./app-state.ts";
import { loadInitialDensity, loadInitialPagerInfo, loadInitialTheme } from "./appearance.ts";
import { markSection, mountSidebar, mountTopBar, setCrumb } from "./chrome.ts";
import { markAutoImportReady, startAutoImport } from "./data/auto-import.ts";
import { loadDemoDataset } from "./data/import-helper.ts";
import {
  checkAndRecoverBackup,
  countTransactions,
  type RecoveryNotice,
} from "./data/store-adapter.ts";
import { runPrefsMigrations } from "./prefs-migrate.ts";
import { createRouter } from "./router.ts";
import { recordSearch } from "./search-history.ts";
import type { ViewHandle, ViewModule } from "./view.ts";
import { placeholder } from "./views/placeholder.ts";

declare global {
  /** Set by a web build that shows the application with sample data. */
  var QUIBRA_DEMO: boolean | undefined;
}

interface ViewEntry {
  id: string;
  label: string;
  icon?: string;
  module: ViewModule;
}

/** Dovets are a tab of the Documents page. */
const dovetsRedirect: ViewModule = {
  mount(_host, { navigate }) {
    navigate("documents", { intent: "dovets" });
    return {};
  },
};

const VIEWS: readonly ViewEntry[] = [
  { id: "home", label: "Home", icon: "home", module: placeholder("Home") },
  { id: "transactions", label: "Transactions", icon: "list", module: placeholder("Transactions") },
  { id: "bills", label: "Bills", icon: "paperclip", module: placeholder("Bills") },
  {
    id: "subscriptions",
    label: "Subscriptions",
    icon: "repeat",
    module: placeholder("Subscriptions"),
  },
  { id: "accounts", label: "Accounts", icon: "landmark", module: placeholder("Accounts") },
  { id: "review", label: "Review", icon: "check-circle", module: placeholder("Review") },
  { id: "charts", label: "Charts", icon: "bar-chart-3", module: placeholder("Charts") },
  { id: "chat", label: "Chat", icon: "sparkles", module: placeholder("Chat") },
  { id: "family", label: "Family", icon: "users", module: placeholder("Family") },
  { id: "dovets", label: "Dovets", module: dovetsRedirect },
  { id: "documents", label: "Documents", icon: "book-open", module: placeholder("Documents") },
  { id: "import", label: "Import", icon: "folder", module: placeholder("Import") },
  { id: "settings", label: "Settings", icon: "settings", module: placeholder("Settings") },
];

const router = createRouter({
  routes: VIEWS.map(({ id }) => id),
  fallback: "home",
  onChange: ({ view, params }) => mountView(view, params),
});

let current: { id: string; handle: ViewHandle } | undefined;
let recoveryToast: Toast | undefined;

/** Called once, by the entry page. */
export function boot(): void {
  // First of all: what the views ask of the store waits behind it.
  void checkAndRecoverBackup(showRecovery);
  runPrefsMigrations();
  loadInitialTheme();
  loadInitialDensity();
  loadInitialPagerInfo();
  initTooltips();
  mountTopBar();
  mountSidebar(VIEWS.filter(({ icon }) => icon));
  // Ahead of the router, so that files which arrive while the page starts are not lost.
  startAutoImport({ onRefresh: refreshCurrentView });
  preloadDemoIfEmpty().catch((error) => console.error("[demo-preload]", error));
  router.start();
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
  if (current && current.id !== id) leaveSearch(current.id);
  attempt(() => current?.handle.unmount?.(), "[shell] unmount failed");
  main.replaceChildren();
  setState({ view: id });
  markSection(id);
  setCrumb(view.label);
  // A mount that throws leaves nothing to unmount.
  current = { id, handle: {} };
  current.handle = view.module.mount(main, { params, navigate: router.go });
}

export function refreshCurrentView(): void {
  if (current) mountView(current.id);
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
