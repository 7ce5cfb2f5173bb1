/** The coloured discs that stand for members. */

import { type FamilyThread, initialsFor } from "#js/family-chat/records.ts";
import { h } from "#js/lib/dom.ts";
import { type Household, othersIn } from "./household.ts";
import { memberColors } from "./member-colors.ts";

const AVATAR = "family-avatar family-avatar--medium";
const MOST_AVATARS = 2;

/** An unknown member is drawn as "?". */
export function renderAvatar({ membersById }: Household, memberId: string): HTMLElement {
  const member = membersById.get(memberId);
  const el = h("span", { class: AVATAR }, member?.initials || initialsFor(member?.displayName));
  const { disc, initials } = memberColors(memberId, member?.color);
  el.style.backgroundColor = disc;
  el.style.color = initials;
  return el;
}

/** Shows the thread's other members. The title beside it names them for a screen reader. */
export function renderAvatarGroup(household: Household, thread: FamilyThread): HTMLElement {
  const ids = othersIn(household, thread);
  const rest = ids.length - MOST_AVATARS;
  return h(
    "span",
    { class: "family-avatar-group", "aria-hidden": "true" },
    ...ids.slice(0, MOST_AVATARS).map((id) => renderAvatar(household, id)),
    rest > 0 && h("span", { class: AVATAR }, `+${rest}`),
  );
}
