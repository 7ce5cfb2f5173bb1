/** The views of the application. Their ids are the routes. */

import type { ViewModule } from "./view.ts";
import * as accounts from "./views/accounts.ts";
import * as bills from "./views/bills.ts";
import * as charts from "./views/charts.ts";
import * as chat from "./views/chat.ts";
import * as documents from "./views/documents.ts";
import * as family from "./views/family.ts";
import * as home from "./views/home.ts";
import * as importView from "./views/import.ts";
import * as review from "./views/review.ts";
import * as settings from "./views/settings.ts";
import * as subscriptions from "./views/subscriptions.ts";
import * as transactions from "./views/transactions.ts";

/**
 * An entry without a `place`, such as "chat", is still a route: it can be navigated to but has no
 * position in the sidebar.
 */
export interface ViewEntry {
  /**
   * Plain text that the compiler does not check against its other uses. Renaming one means also
   * changing `VIEW_HAS_TABLE`, the redirects below and calls such as `navigate("import")`.
   */
  id: string;
  label: string;
  /**
   * Only "dovets", which redirects, goes without one.
   */
  icon?: string;
  /** Where it stands in the sidebar, if it does. */
  place?: "main" | "footer";
  /**
   * A view's whole module namespace is assigned here, so the view's file must itself export a
   * `mount` that fits `ViewModule`. The presence of `redirect` tells the other kind apart.
   */
  module: ViewModule | Redirect;
}

/** For an entry that only leads on to another. */
interface Redirect {
  /**
   * The target's id and the parameters handed to it: "dovets" leads to "documents" with `intent`
   * set to "dovets". The id should be one from `VIEWS`, but a misspelt one still compiles.
   */
  redirect: [view: string, params: Record<string, string>];
}

// biome-ignore format: reads as a table
export const VIEWS: readonly ViewEntry[] = [
  { id: "home", label: "Home", icon: "home", place: "main", module: home },
  { id: "transactions", label: "Transactions", icon: "list", place: "main", module: transactions },
  { id: "bills", label: "Bills", icon: "paperclip", place: "main", module: bills },
  { id: "subscriptions", label: "Subscriptions", icon: "repeat", place: "main", module: subscriptions },
  { id: "accounts", label: "Accounts", icon: "landmark", place: "main", module: accounts },
  { id: "review", label: "Review", icon: "check-circle", place: "main", module: review },
  { id: "charts", label: "Charts", icon: "bar-chart-3", place: "main", module: charts },
  { id: "chat", label: "Chat", icon: "sparkles", module: chat },
  { id: "family", label: "Family", icon: "users", place: "main", module: family },
  { id: "dovets", label: "Dovets", module: { redirect: ["documents", { intent: "dovets" }] } },
  { id: "documents", label: "Documents", icon: "book-open", place: "main", module: documents },
  { id: "import", label: "Import", icon: "folder", place: "footer", module: importView },
  { id: "settings", label: "Settings", icon: "settings", place: "footer", module: settings },
];

/** The views with which the top bar shows its search. */
export const VIEW_HAS_TABLE: ReadonlySet<string> = new Set([
  "transactions",
  "bills",
  "subscriptions",
  "accounts",
  "review",
  "documents",
]);
