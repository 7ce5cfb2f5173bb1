/** The members as the user sees them, and who takes part in a thread. */

import {
  type FamilyMember,
  type FamilyThread,
  type Receipts,
  THREAD_KIND_HOUSEHOLD,
} from "#js/family-chat/records.ts";

export interface Household {
  self: FamilyMember;
  /** Every member but the user, sorted by name. */
  others: FamilyMember[];
  membersById: ReadonlyMap<string, FamilyMember>;
}

export function householdOf(self: FamilyMember, members: readonly FamilyMember[]): Household {
  return {
    self,
    others: members.filter(({ id }) => id !== self.id),
    membersById: new Map(members.map((member) => [member.id, member])),
  };
}

/** Returns the ids of the thread's members without the user. Some may be unknown on this device. */
export function othersIn({ self, others }: Household, thread: FamilyThread): string[] {
  if (thread.kind === THREAD_KIND_HOUSEHOLD) return others.map(({ id }) => id);
  return thread.memberIds.filter((id) => id !== self.id);
}

/** Returns "" for a member who is unknown or has no name. */
export function nameOf({ membersById }: Household, memberId: string | null | undefined): string {
  return membersById.get(memberId ?? "")?.displayName ?? "";
}

/** A peer can give a member any id, such as "constructor", so only own entries count. */
export function receiptOf(receipts: Receipts | null | undefined, memberId: string): string {
  return (receipts && Object.hasOwn(receipts, memberId) && receipts[memberId]) || "";
}
