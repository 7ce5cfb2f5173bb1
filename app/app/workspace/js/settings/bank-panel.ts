/** The Bank Connect tab: the linked banks, and the buttons to link, sync and disconnect them. */

import { h } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { fieldOf, textOf } from "#js/lib/records.ts";
import { textButton } from "#js/ui/controls.ts";
import { card, note, section } from "#js/ui/settings-rows.ts";

/** A linked bank, as far as the panel shows it. */
interface Bank {
  item_id: string;
  institution_name: string;
  accounts: readonly unknown[];
}

interface PanelOptions {
  /** Why nothing can be linked or synced here. All buttons are disabled then. */
  obstacle: string | undefined;
  /** Whether the banks are also synced at every start. */
  syncsAtStart: boolean;
  /** The ids of the banks that are being disconnected. */
  disconnecting: ReadonlySet<string>;
  openConnectFlow(): unknown;
  syncNow(): unknown;
  disconnect(itemId: string): unknown;
}

const NO_BANKS = 'No banks connected yet. Click "Connect Bank" to get started.';

export const bankConnectSettingsContent = h("div", { id: "bankConnectSettingsContent" });
export const settingsBankConnect = h(
  "div",
  { id: "settingsBankConnect" },
  bankConnectSettingsContent,
);

export function getBankConnectSettingsHTML(
  roster: readonly Bank[],
  { obstacle, syncsAtStart, disconnecting, openConnectFlow, syncNow, disconnect }: PanelOptions,
): HTMLElement {
  const disabled = obstacle !== undefined;
  const connect = textButton("Connect Bank", "primary", {
    class: "quib-btn quib-btn--primary bc-connect",
    "data-key": "connect",
    disabled,
    onclick: () => void openConnectFlow(),
  });
  connect.prepend(icon("plus"));
  const intro = [
    "Transactions sync automatically on launch.",
    ...(syncsAtStart || disabled
      ? []
      : ["This is off under Privacy. Connecting a bank turns it on."]),
  ];
  const rows = roster.map((bank) => {
    const label = disconnecting.has(bank.item_id) ? "Disconnecting…" : "Disconnect";
    return h(
      "div",
      { class: "settings__row bc-account", "data-key": bank.item_id, "data-item-id": bank.item_id },
      h(
        "div",
        { class: "settings__info" },
        h("div", { class: "settings__label" }, bank.institution_name),
        h("div", { class: "settings__desc" }, bank.accounts.flatMap(labelOf).join(", ")),
      ),
      textButton(label, undefined, {
        class: "quib-btn settings__danger",
        "aria-label": `${label} ${bank.institution_name}`,
        disabled,
        onclick: () => void disconnect(bank.item_id),
      }),
    );
  });
  const sync = textButton("Sync Now", undefined, {
    class: "quib-btn bc-sync",
    "data-key": "sync",
    disabled,
    onclick: () => void syncNow(),
  });
  const panel = section(
    { title: "Connected Banks", intro: intro.join(" "), beside: connect },
    obstacle !== undefined && card(note(obstacle)),
    rows.length > 0 ? card(...rows) : !disabled && card(note(NO_BANKS)),
    rows.length > 0 && sync,
  );
  panel.classList.add("bc-section");
  return panel;
}

/** Takes the place of the panel, and of its focus, while a bank is being linked. */
export function connectingLine(text: string): HTMLElement {
  const props = { class: "bc-connecting", role: "status", tabindex: -1, "data-key": "connect" };
  return h("p", props, text);
}

/** Returns nothing for an account that the bank does not describe. */
function labelOf(account: unknown): string[] {
  const names = ["name", "subtype", "type"].map((name) => textOf(fieldOf(account, name)));
  return names.filter(Boolean).slice(0, 1);
}
