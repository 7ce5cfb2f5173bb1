/** The bell in the top bar, with the notification centre under it. */

import { button, h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { DropdownButton } from "../../kit/dropdown.ts";
import { press } from "../../kit/press.ts";
import { noticeText, severityIcon } from "../../kit/toasts.ts";
import {
  _markNotifsSeen,
  NOTIFICATIONS,
  type NotificationRecord,
  unseenCount,
} from "../../state/notices.ts";

const notifBadge = h("span", { id: "notifBadge", class: "notif-badge", hidden: true });
const notifBtn = button(
  { id: "notifBtn", class: "notif-btn", title: "Notifications" },
  icon("bell"),
  notifBadge,
);
const notifList = h("ul", { id: "notifList", class: "notif-list" });
const notifEmpty = h("p", { id: "notifEmpty", class: "notif-empty" }, "No notifications");
const notifPanel = h(
  "div",
  { id: "notifPanel", class: "notif-panel", role: "dialog", "aria-label": "Notifications" },
  h(
    "div",
    { class: "notif-panel__head" },
    h("h2", { class: "quib-caption" }, "Notifications"),
    button({ class: "quib-btn quib-btn--ghost", ...press("clearAllNotifications") }, "Clear all"),
  ),
  notifList,
  notifEmpty,
);

/** For the top bar. It is hidden while there are no notices. */
export const notifDropdown = h("div", { id: "notifDropdown", hidden: true }, notifBtn, notifPanel);

/**
 * Undefined until `wireNotifications` runs; the badge can be drawn before that because the close
 * below uses `?.`.
 */
let dropdown: DropdownButton | undefined;

/**
 * Opening the panel marks the notices as seen. They stay in the list until they are dismissed or
 * cleared.
 */
export function wireNotifications(): void {
  dropdown = DropdownButton({
    wrapEl: notifDropdown,
    btnEl: notifBtn,
    panelEl: notifPanel,
    align: "right",
    onOpen: _markNotifsSeen,
  });
}

export function renderNotifications(): void {
  _renderNotifPanel();
  _syncNotifBadge();
}

export function _renderNotifPanel(): void {
  notifEmpty.hidden = NOTIFICATIONS.length > 0;
  // The whole list is rebuilt, which removes a focused Dismiss button from the page.
  // `keepingFocus` wraps the change so that keyboard users do not lose their place.
  keepingFocus(notifList, () => setChildren(notifList, ...NOTIFICATIONS.map(item)));
  // Must follow the rebuild, since the new items bring new icons with them.
  drawIcons(notifList);
}

export function _syncNotifBadge(): void {
  const isEmpty = NOTIFICATIONS.length === 0;
  // Closed before the wrapper is hidden, so that the next notice brings back the bell alone and
  // not an open panel.
  if (isEmpty) dropdown?.close();
  notifDropdown.hidden = isEmpty;
  const unseen = unseenCount();
  // Nine unseen notices show as "9", ten or more as "9+", which keeps the badge narrow.
  const count = unseen > 9 ? "9+" : String(unseen);
  notifBadge.hidden = unseen === 0;
  notifBadge.textContent = count;
  notifBtn.classList.toggle("has-notifs", unseen > 0);
  // An `aria-label` replaces the button's content for screen readers, so the badge's count has to
  // be repeated in it.
  notifBtn.ariaLabel = unseen > 0 ? `Notifications, ${count} new` : "Notifications";
}

function item({ id, severity, title, body, table }: NotificationRecord): HTMLElement {
  // The press carries the notice's id and not its place in the list, so it still fits after other
  // notices have gone.
  const dismiss = press("dismissNotification", id);
  return h(
    "li",
    { class: "notif-item", "data-key": id },
    severityIcon(severity),
    noticeText(title, body, table),
    button({ class: "quib-clear", "aria-label": "Dismiss", title: "Dismiss", ...dismiss }, "×"),
  );
}
