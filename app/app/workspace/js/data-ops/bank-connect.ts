/** What the user does with linked banks, and the sync at the start. */

import { messageOf } from "@quibra/common";
import { setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { drawIcons } from "#js/lib/icons.ts";
import { descending, plural } from "#js/lib/text.ts";
import { addressOf, isSetUp } from "#js/outside-services.ts";
import { readPrivacy } from "#js/shared-prefs.ts";
import { storeNewRows } from "#js/store.ts";
import { heldReload } from "../actions/auto-import.ts";
import { loadData } from "../actions/load.ts";
import {
  bankConnectSettingsContent,
  connectingLine,
  getBankConnectSettingsHTML,
} from "../settings/bank-panel.ts";
import { addNotification } from "../state/notices.ts";
import {
  connectBank,
  disconnectAccount,
  getLinkedAccounts,
  removeLinkedAccount,
  type StoreRows,
  type SyncResult,
  syncAllAccounts,
} from "./bank-link.ts";

export const BankConnect = {
  renderSettings,
  openConnectFlow,
  disconnect,
  syncNow,
  autoRefreshOnLaunch,
  _getUserId,
};

const DISCONNECT_QUESTION = "Disconnect this bank? Existing transactions will be kept.";

/** What is happening while the user links a bank. */
let connecting: string | undefined;
let isSyncing = false;
/** The items that the worker is being asked to give up. */
const disconnecting = new Set<string>();

async function renderSettings(): Promise<void> {
  const roster = await getLinkedAccounts();
  const content = connecting
    ? connectingLine(connecting)
    : getBankConnectSettingsHTML(roster, {
        ...BankConnect,
        obstacle: findObstacle(),
        syncsAtStart: readPrivacy().bankConnect,
        disconnecting,
      });
  keepingFocus(bankConnectSettingsContent, () => setChildren(bankConnectSettingsContent, content));
  drawIcons(bankConnectSettingsContent);
}

async function openConnectFlow(): Promise<void> {
  if (connecting) return;
  connecting = "Opening Plaid Link…";
  try {
    const userId = await _getUserId();
    if (!userId) return;
    await renderSettings();
    const storing = countStored();
    await connectBank(
      userId,
      async ({ added, errors }) => {
        if (added.length > 0) await loadData();
        const count = plural(storing.count, "transaction");
        const body = added.length > 0 ? `Imported ${count}.` : "No new transactions found.";
        const severity = added.length > 0 ? "success" : "info";
        addNotification({ severity, title: "Bank Connected", body });
        tellFailedBanks(errors);
      },
      (error) => error !== undefined && tellError("Bank Connect failed", error),
      storing.store,
      () => {
        connecting = "Connecting your bank…";
        return renderSettings();
      },
    );
  } catch (error) {
    tellError("Bank Connect failed", error);
  } finally {
    connecting = undefined;
    await renderSettings();
  }
}

/** The bank stays in the list until the worker has given up its access to it. */
async function disconnect(itemId: string): Promise<void> {
  if (disconnecting.has(itemId) || !confirm(DISCONNECT_QUESTION)) return;
  try {
    const userId = await _getUserId();
    if (!userId) return;
    disconnecting.add(itemId);
    await renderSettings();
    await disconnectAccount(userId, itemId);
    await removeLinkedAccount(itemId);
    addNotification({ severity: "info", title: "Bank disconnected", body: "Account removed." });
  } catch (error) {
    tellError("Disconnect failed", error);
  } finally {
    disconnecting.delete(itemId);
    await renderSettings();
  }
}

async function syncNow(): Promise<void> {
  try {
    const userId = await _getUserId();
    if (!userId) return;
    const body = "Fetching latest transactions.";
    addNotification({ severity: "info", title: "Syncing…", body });
    // A second press must not report the same payments and failures again.
    if (isSyncing) return;
    isSyncing = true;
    await syncAndTell(userId).finally(() => {
      isSyncing = false;
    });
  } catch (error) {
    tellError("Sync failed", error);
  }
}

async function syncAndTell(userId: string): Promise<void> {
  const storing = countStored();
  const { added, errors } = await syncAllAccounts(userId, storing.store);
  if (added.length > 0) {
    await loadData();
    const count = plural(storing.count, "new transaction");
    addNotification({ severity: "success", title: "Sync complete", body: `${count} imported.` });
  } else {
    addNotification({ severity: "info", title: "Sync complete", body: "No new transactions." });
  }
  tellFailedBanks(errors);
}

/** Runs only if the user allows it under Privacy. Never rejects, and reports no failure. */
async function autoRefreshOnLaunch(): Promise<void> {
  if (!readPrivacy().bankConnect || !isSetUp("bankConnect")) return;
  try {
    const userId = await _getUserId();
    if (!userId) return;
    const storing = countStored();
    await syncAllAccounts(userId, storing.store);
    if (storing.count === 0) return;
    heldReload.request();
    const body = `${plural(storing.count, "new transaction")} imported.`;
    addNotification({ severity: "info", title: "Bank Connect", body });
  } catch {
    // The next start, or the user, tries again.
  }
}

/** Resolves with undefined in a plain browser. Rejects if this build has no bank-link service. */
async function _getUserId(): Promise<string | undefined> {
  const { bankConnect } = globalThis.quib ?? {};
  if (!bankConnect) return undefined;
  // The host creates the id when it is first asked for.
  addressOf("bankConnect");
  return bankConnect.getUserId?.();
}

/** Returns a `store` for a sync, and the count of the rows that it has stored. */
export function countStored(): { count: number; store: StoreRows } {
  const storing = {
    count: 0,
    async store(...[rows, isNewAtBank]: Parameters<StoreRows>): Promise<void> {
      const finished = rows
        .map((row) => ({ ...row, cat: "Other", sub: "" }))
        .sort((a, b) => descending(b.date, a.date));
      const { added } = await storeNewRows(finished, isNewAtBank);
      storing.count += added;
    },
  };
  return storing;
}

function findObstacle(): string | undefined {
  if (!isSetUp("bankConnect")) {
    return "Bank Connect is not set up in this build. Import statement files instead.";
  }
  return globalThis.quib?.bankConnect ? undefined : "Bank Connect needs the desktop app.";
}

function tellFailedBanks(errors: SyncResult["errors"]): void {
  if (errors.length === 0) return;
  const body = errors.map(({ institution, error }) => `${institution}: ${error}`).join("; ");
  addNotification({ severity: "warning", title: "Sync issue", body });
}

function tellError(title: string, error: unknown): void {
  addNotification({ severity: "error", title, body: messageOf(error) });
}
