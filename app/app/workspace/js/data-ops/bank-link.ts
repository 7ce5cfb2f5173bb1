/**
 * Linked banks: the calls to the maker's worker, which holds the access to them, the list of the banks
 * with the place that each sync has reached, and the payments that a sync finds.
 */

import type { ActionProps, ActionType, actionLog } from "@quibra/actions";
import { createQueue, isRecord, messageOf } from "@quibra/common";
import { createLogger } from "@quibra/logger";
import { dayText, parseDate } from "#js/lib/days.ts";
import { listOf } from "#js/lib/lists.ts";
import { readJsonPref, writeJsonPref } from "#js/lib/prefs.ts";
import { fieldOf, textOf } from "#js/lib/records.ts";
import { addressOf } from "#js/outside-services.ts";
import { postJson } from "#js/post-json.ts";
import { savePrivacyToggle } from "../settings/privacy.ts";
import { openPlaidLink } from "./bank-dialog.ts";

type ActionTypes = typeof ActionType;

export interface LinkedBankItem {
  item_id: string;
  institution_name: string;
  /** As the worker describes them. */
  accounts: unknown[];
  /** How far the bank has been read, or null before the first complete sync. */
  cursor: string | null;
  connected_at: string;
}

/** A payment as the aggregator gives it. Money that leaves the account has a positive amount. */
export interface PlaidTransaction {
  date: string;
  amount: number;
  merchant_name?: string | null;
  name?: string | null;
  account_id?: string;
  transaction_id?: string;
}

export interface SyncedRow {
  date: string;
  raw: string;
  desc: string;
  amount: number;
  account: string;
  source: "plaid";
  plaid_id: string;
}

export interface TransactionPage {
  added: PlaidTransaction[];
  next_cursor: string | null;
  has_more: boolean;
}

export interface SyncResult {
  added: SyncedRow[];
  /** The banks that failed. Their next sync begins where this one began. */
  errors: { item_id: string; institution: string; error: string }[];
}

/**
 * Stores the rows of a sync. `isNewAtBank` is true for the rows that a bank has added since its last
 * sync.
 */
export type StoreRows = (
  rows: readonly SyncedRow[],
  isNewAtBank: (row: Pick<SyncedRow, "plaid_id">) => boolean,
) => Promise<unknown>;

const ROSTER_KEY = "bank-connect-accounts";
const CALL_LIMIT_MS = 30_000;

const log = createLogger("bank-connect");

let record: (type: keyof ActionTypes, props?: ActionProps) => void = () => {};

/** Of two changes to the roster, the later one must see the earlier one's result. */
const inTurn = createQueue();

/** Until this is called, nothing is recorded in the action log. */
export function initBankConnectActionLog(
  actions: Pick<typeof actionLog, "record">,
  types: ActionTypes,
): void {
  record = (type, props = {}) => void actions.record(types[type], props);
}

export async function getLinkToken(userId: string): Promise<{ link_token: string }> {
  addressOf("bankConnect");
  record("BANK_LINK_STARTED");
  log.info("plaid.link-token.start");
  const link_token = textOf(fieldOf(await callWorker(userId, "link-token", {}), "link_token"));
  if (!link_token) throw unreadable();
  log.info("plaid.link-token.ok");
  return { link_token };
}

export async function exchangeToken(
  userId: string,
  publicToken: string,
  institution: Record<string, unknown>,
  accounts: readonly unknown[],
): Promise<Pick<LinkedBankItem, "item_id" | "accounts">> {
  const request = { public_token: publicToken, institution, accounts };
  const answer = await callWorker(userId, "exchange", request);
  const item_id = textOf(fieldOf(answer, "item_id"));
  if (!item_id) throw unreadable();
  record("BANK_LINK_COMPLETE", { institution: textOf(institution.name) });
  return { item_id, accounts: listOf(fieldOf(answer, "accounts") as unknown[]) };
}

/** Rejects if any part of the page has the wrong shape. */
export async function fetchTransactions(
  userId: string,
  itemId: string,
  cursor: string | null = null,
): Promise<TransactionPage> {
  const page = await callWorker(userId, "transactions", { item_id: itemId, cursor });
  const added = fieldOf(page, "added");
  if (!Array.isArray(added) || !added.every(isPlaidTransaction)) throw unreadable();
  return {
    added,
    next_cursor: textOf(fieldOf(page, "next_cursor")) || null,
    has_more: fieldOf(page, "has_more") === true,
  };
}

export function disconnectAccount(userId: string, itemId: string): Promise<unknown> {
  return callWorker(userId, "disconnect", { item_id: itemId });
}

/** Returns the linked banks, oldest first. Without the desktop app, they are in local storage. */
export async function getLinkedAccounts(): Promise<LinkedBankItem[]> {
  const { bankConnect } = globalThis.quib ?? {};
  const stored = bankConnect ? await bankConnect.getAccounts?.() : readJsonPref(ROSTER_KEY);
  return Array.isArray(stored) ? stored.flatMap((entry) => parseItem(entry) ?? []) : [];
}

/** A write that fails is not reported. Read the list again where that matters. */
export async function saveLinkedAccounts(roster: readonly LinkedBankItem[]): Promise<void> {
  const { bankConnect } = globalThis.quib ?? {};
  if (bankConnect) await bankConnect.saveAccounts?.([...roster]);
  else writeJsonPref(ROSTER_KEY, roster);
}

/** Rejects if the bank is still in the stored list afterwards. */
export async function removeLinkedAccount(itemId: string): Promise<void> {
  await changeRoster((roster) => roster.filter(({ item_id }) => item_id !== itemId));
  if (await isLinked(itemId)) throw new Error("The list of banks could not be saved");
}

/**
 * Fetches what all linked banks have added since their last sync. A bank that fails does not stop the
 * others. Nothing counts as fetched until `store` has resolved: if it rejects, so does this, and the
 * next sync brings the same rows.
 */
export async function syncAllAccounts(userId: string, store?: StoreRows): Promise<SyncResult> {
  const items = await getLinkedAccounts();
  const added: SyncedRow[] = [];
  const errors: SyncResult["errors"] = [];
  if (items.length === 0) return { added, errors };
  addressOf("bankConnect");
  record("BANK_SYNC_STARTED", { account_count: items.length });

  const reached = new Map<string, { from: string | null; to: string | null }>();
  const newAtBank = new Set<string>();
  for (const { item_id, institution_name: institution, cursor: from } of items) {
    try {
      const to = await readPages(userId, item_id, from, (transaction) => {
        const row = normalizePlaidTransaction(transaction, institution);
        added.push(row);
        if (from !== null && row.plaid_id) newAtBank.add(row.plaid_id);
      });
      reached.set(item_id, { from, to });
    } catch (failure) {
      const error = messageOf(failure);
      log.error("plaid.sync.item.failed", { item_id, institution, error });
      errors.push({ item_id, institution, error });
    }
  }

  if (added.length > 0) await store?.(added, ({ plaid_id }) => newAtBank.has(plaid_id));
  // Meanwhile a bank may have been linked, disconnected or read further.
  await changeRoster((roster) =>
    roster.map((item) => {
      const { from, to } = reached.get(item.item_id) ?? {};
      return to !== undefined && item.cursor === from ? { ...item, cursor: to } : item;
    }),
  );
  record("BANK_SYNC_COMPLETE", { added: added.length, errors: errors.length });
  const counts = { added: added.length, errors: errors.length, accounts: items.length };
  log.info("plaid.sync.complete", counts);
  return { added, errors };
}

export function normalizePlaidTransaction(
  { date, merchant_name, name, amount, account_id, transaction_id }: PlaidTransaction,
  institution: string,
): SyncedRow {
  return {
    date,
    raw: merchant_name || name || "",
    desc: name || "",
    // This way, 0 does not become -0.
    amount: 0 - amount,
    account: institution || account_id || "Bank Connect",
    source: "plaid",
    plaid_id: transaction_id ?? "",
  };
}

/**
 * Lets the user link a bank, and then syncs all banks. `onError` gets no error if the user has closed
 * the dialog without linking one. `onChosen` is called when the dialog has ended with a bank.
 */
export async function connectBank(
  userId: string,
  onDone: (result: SyncResult) => unknown,
  onError: (error?: unknown) => unknown,
  store?: StoreRows,
  onChosen?: () => unknown,
): Promise<void> {
  try {
    const { link_token } = await getLinkToken(userId);
    await openPlaidLink(
      link_token,
      async (publicToken, metadata) => {
        await onChosen?.();
        await linkBank(userId, publicToken, metadata);
        await onDone(await syncAllAccounts(userId, store));
      },
      (error) => onError(error ? new Error(exitMessage(error)) : undefined),
    );
  } catch (error) {
    await onError(error);
  }
}

async function linkBank(userId: string, publicToken: string, metadata: unknown): Promise<void> {
  const given = fieldOf(metadata, "institution");
  const institution = isRecord(given) ? given : {};
  const named = listOf(fieldOf(metadata, "accounts") as unknown[]);
  const { item_id, accounts } = await exchangeToken(userId, publicToken, institution, named);
  const item: LinkedBankItem = {
    item_id,
    institution_name: textOf(institution.name) || "Bank",
    accounts,
    cursor: null,
    connected_at: new Date().toISOString(),
  };
  await changeRoster((roster) => [...roster.filter((other) => other.item_id !== item_id), item]);
  if (!(await isLinked(item_id))) throw new Error("The linked bank could not be saved");
  savePrivacyToggle("bankConnect", true);
}

function exitMessage(error: unknown): string {
  const texts = ["display_message", "error_message"].map((name) => textOf(fieldOf(error, name)));
  return texts.find(Boolean) ?? "Plaid Link exited with error";
}

/** Returns the cursor after the last page. */
async function readPages(
  userId: string,
  itemId: string,
  from: string | null,
  take: (transaction: PlaidTransaction) => void,
): Promise<string | null> {
  const seen = new Set([from]);
  for (let cursor = from; ; ) {
    const { added, next_cursor, has_more } = await fetchTransactions(userId, itemId, cursor);
    added.forEach(take);
    if (!has_more) return next_cursor ?? cursor;
    if (next_cursor === null || seen.has(next_cursor)) throw unreadable();
    seen.add(next_cursor);
    cursor = next_cursor;
  }
}

/** The user id is the only proof of who asks, so it must never be logged. */
function callWorker(
  userId: string,
  operation: "link-token" | "exchange" | "transactions" | "disconnect",
  body: object,
): Promise<unknown> {
  return postJson("bankConnect", `/api/plaid/${operation}`, body, {
    taskId: `plaid-${operation}`,
    timeLimit: CALL_LIMIT_MS,
    headers: { Authorization: `Bearer ${userId}` },
    refusal: (status, answer) =>
      textOf(fieldOf(JSON.parse(answer), "error")) || `Worker error ${status}`,
  });
}

function changeRoster(
  change: (roster: LinkedBankItem[]) => readonly LinkedBankItem[],
): Promise<void> {
  return inTurn(async () => saveLinkedAccounts(change(await getLinkedAccounts())));
}

async function isLinked(itemId: string): Promise<boolean> {
  return (await getLinkedAccounts()).some(({ item_id }) => item_id === itemId);
}

function parseItem(entry: unknown): LinkedBankItem | undefined {
  if (!isRecord(entry) || !textOf(entry.item_id)) return undefined;
  const { item_id, institution_name, accounts, cursor, connected_at } = entry;
  return {
    item_id: textOf(item_id),
    institution_name: textOf(institution_name),
    accounts: listOf(accounts as unknown[]),
    cursor: textOf(cursor) || null,
    connected_at: textOf(connected_at),
  };
}

function isPlaidTransaction(value: unknown): value is PlaidTransaction {
  if (!isRecord(value) || !Number.isFinite(value.amount)) return false;
  const { date, merchant_name, name, account_id, transaction_id } = value;
  const texts = [merchant_name, name, account_id, transaction_id];
  const day = typeof date === "string" ? parseDate(date) : undefined;
  return (
    day !== undefined &&
    dayText(day) === date &&
    texts.every((text) => typeof (text ?? "") === "string")
  );
}

function unreadable(): Error {
  return new Error("The bank service sent an answer that Quibra cannot read");
}
