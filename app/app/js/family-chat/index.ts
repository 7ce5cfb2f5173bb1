/**
 * The page's one entry point to family messaging. Loading this module starts the exchange with the
 * household's other devices.
 */

import { registerFacade } from "../facades.ts";
import { attempt } from "../lib/attempt.ts";
import { createEmitter } from "../lib/emitter.ts";
import * as history from "./history.ts";
import * as household from "./household.ts";
import * as messages from "./messages.ts";
import { sendState, subscribeSendState } from "./outbox.ts";
import * as presence from "./presence.ts";
import { setNavigator } from "./push.ts";
import type { FamilyMember } from "./records.ts";
import * as sync from "./sync.ts";

export type FamilyChat = typeof familyChat;

const subscribers = createEmitter<{ change: [] }>("family-chat", "subscriber failed");

export const familyChat = {
  listMembers: () => history.listMembers(),
  getSelf: household.getSelf,
  ensureSelf: household.ensureSelf,
  inviteMember,
  listThreads: () => history.listThreads(),
  newDirectThread: household.newDirectThread,
  newGroupThread: household.newGroupThread,
  ensureHouseholdThread: household.ensureHouseholdThread,
  archiveThread: household.archiveThread,
  deleteThread: history.softDeleteThread,
  setThreadPinned: household.setThreadPinned,
  listMessages: history.listMessages,
  send: messages.send,
  editMessage: messages.editMessage,
  deleteMessage: messages.deleteMessage,
  addReaction: messages.addReaction,
  markThreadRead: messages.markThreadRead,
  upsertAttachmentFromBlob: messages.upsertAttachmentFromBlob,
  getAttachmentBlobUrl: messages.getAttachmentBlobUrl,
  typing: {
    set: (threadId: string) => signalAsSelf(presence.setTyping, threadId),
    clear: (threadId: string) => signalAsSelf(presence.clearTyping, threadId),
    members: presence.typingMembers,
  },
  /** Calls `fn` after every write of the store, but not for presence or for `sendState`. */
  subscribe: (fn: () => void) => subscribers.on("change", fn),
  subscribePresence: presence.subscribe,
  sendState,
  subscribeSendState,
};

// This listener comes before the sync's, so subscribers hear of a change before it is pushed.
history.onChange(() => subscribers.emit("change"));
setNavigator((threadId) => {
  location.hash = `#family/${encodeURIComponent(threadId)}`;
});
attempt(sync.start, "[family-chat] sync.start failed");
registerFacade("familyChat", familyChat);

/** Adds a placeholder member, who has no device. */
async function inviteMember(displayName?: string): Promise<FamilyMember> {
  const member = await household.addMember(displayName || "New member", []);
  subscribers.emit("change");
  return member;
}

async function signalAsSelf(
  signal: (threadId: string, memberId: string) => void,
  threadId: string,
): Promise<void> {
  const self = await household.getSelf();
  if (self) signal(threadId, self.id);
}
