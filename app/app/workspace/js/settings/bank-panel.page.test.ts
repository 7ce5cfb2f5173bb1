/*
 * Opens the real settings at the Bank Connect tab with a stubbed host that has a linked bank but
 * no configured service. It then checks the note, the disabled buttons and the outcome of a sync.
 */
import type { Quib } from "@quibra/common";
import { expect, onTestFinished, test, vi } from "vitest";
import { texts } from "#js/ui/testing.ts";
import { BankConnect } from "../data-ops/bank-connect.ts";
import { NOTIFICATIONS } from "../state/notices.ts";
import { showRows } from "../testing.ts";
import { openSettings } from "./settings.ts";

test("a build without the service says so, and asks for no id", async () => {
  const getUserId = vi.fn();
  const getAccounts = async () => [{ item_id: "1", institution_name: "First", accounts: [] }];
  // The stub has just two members, hence the cast through unknown.
  globalThis.quib = { bankConnect: { getUserId, getAccounts } } as unknown as Quib;
  onTestFinished(() => {
    globalThis.quib = undefined;
  });
  await showRows([]);
  openSettings("bank-connect");
  // Polled because the panel's content may arrive after openSettings returns.
  await expect
    .poll(() => texts(".bc-section .settings__note"))
    .toEqual(["Bank Connect is not set up in this build. Import statement files instead."]);
  expect(texts(".bc-section button:disabled")).toEqual(["Connect Bank", "Disconnect", "Sync Now"]);

  await BankConnect.syncNow();
  expect(NOTIFICATIONS.at(-1)?.body).toBe("Bank Connect is not configured");
  expect(getUserId).not.toHaveBeenCalled();
});
