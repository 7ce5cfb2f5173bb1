/** The menu that a right click on an account opens. */

import { h } from "#js/lib/dom.ts";
import { mergeAcct, renameAcct } from "../../actions/account-names.ts";
import { openMenuAt } from "../../kit/menu.ts";
import { addNotification } from "../../state/notices.ts";
import { state } from "../../state/state.ts";

export function showAcctContextMenu(event: MouseEvent, acctId: string): void {
  event.preventDefault();
  const account = state.ACCOUNTS.find(({ id }) => id === acctId);
  // The browser's own menu is already suppressed here, so an unknown account opens no menu at all.
  if (!account) return;
  const { label } = account;
  const rename = { label: `Rename "${label}"`, lead: "pencil", onPress: () => askForName(label) };
  const merge = { label: "Merge into…", lead: "merge", onPress: () => askForTarget(label) };
  // Merging needs a second account, so with a single one only the renaming is offered.
  openMenuAt(event.clientX, event.clientY, state.ACCOUNTS.length > 1 ? [rename, merge] : [rename], {
    el: h("div", { class: "acct-ctx-menu" }),
  });
}

async function askForName(label: string): Promise<void> {
  const typed = prompt(`Rename account "${label}" to:`, label);
  const answer = typed?.trim();
  // Cancelling, a blank answer and an unchanged name all end here. Both forms are compared because
  // a label may have spaces around it: "Cash " confirmed as it stands is trimmed to "Cash", but
  // must not count as a new name.
  if (!answer || typed === label || answer === label) return;
  const count = await renameAcct(label, answer);
  // Without a count nothing is announced from here. A count of 0 is still told.
  if (count === undefined) return;
  tell("Account renamed", `"${label}" → "${answer}" (${count} transactions updated)`);
}

async function askForTarget(label: string): Promise<void> {
  // The account itself is left out, so its own name is answered with "not found" and it cannot be
  // merged into itself.
  const others = state.ACCOUNTS.filter((account) => account.label !== label);
  const list = others.map((account) => `  • ${account.label}`);
  const question = [`Merge "${label}" into which account?`, "", "Available:", ...list].join("\n");
  const typed = prompt(question);
  if (!typed) return;
  const answer = typed.trim();
  // Apart from spaces around it, the answer must match a label exactly: "checking" does not find
  // "Checking".
  if (!others.some((account) => account.label === answer)) {
    addNotification({ title: "Merge failed", body: `Account "${answer}" not found.` });
    return;
  }
  const count = await mergeAcct(label, answer);
  if (count === undefined) return;
  tell("Accounts merged", `"${label}" merged into "${answer}" (${count} transactions)`);
}

function tell(title: string, body: string): void {
  addNotification({ severity: "info", title, body });
}
