/** What the Family view's tests share: a stored household, and the view over it. */

import { expect, vi } from "vitest";
import { userEvent } from "vitest/browser";
import * as history from "#js/family-chat/history.ts";
import { familyChat } from "#js/family-chat/index.ts";
import type { FamilyMessage } from "#js/family-chat/records.ts";
import { peerMember, peerMessage, peerThread } from "#js/family-chat/testing.ts";
import { all, one, texts } from "#js/ui/testing.ts";
import * as family from "../family.ts";
import { mountOnStage } from "../testing.ts";

export const bubbleTexts = () => texts(".family-bubble__body");
export const field = () => one<HTMLTextAreaElement>(".family-composer__textarea");
export const threadRow = (id: string) => one(`[data-thread-id="${id}"]`);

/** Stores the user Anna, the member Ben, the threads "home" and "ben-dm", and the messages. */
export async function seedHousehold(messages: Partial<FamilyMessage>[] = []) {
  await history.deleteFamilyDatabaseForTests();
  const self = await familyChat.ensureSelf("Anna");
  await history.upsertMember(peerMember());
  await history.upsertThread(peerThread());
  const memberIds = [self.id, "ben"].sort();
  await history.upsertThread(peerThread({ id: "ben-dm", kind: "direct", memberIds }));
  await Promise.all(messages.map((fields) => history.upsertMessage(peerMessage(fields))));
  return self;
}

export async function mountFamily() {
  const view = mountOnStage(family);
  await vi.waitUntil(() => all(".family-active > *").length > 0, 10_000);
  return view;
}

export async function openThread(id: string): Promise<void> {
  await userEvent.click(threadRow(id));
  await expect.poll(() => threadRow(id).ariaSelected).toBe("true");
}

/** Seeds the household and shows its thread "home". */
export async function openHome(messages?: Partial<FamilyMessage>[]) {
  const self = await seedHousehold(messages);
  await mountFamily();
  await openThread("home");
  return self;
}

/** Returns a promise that stays pending until the test resolves it. */
export function deferred() {
  let resolve = () => {};
  const promise = new Promise<void>((done) => {
    resolve = done;
  });
  return { promise, resolve };
}
