/**
 * The Invite tab: connects the user's own mail account, from which invitations are sent. The host
 * keeps the account. In a plain browser, only the address and the name are kept.
 */

import { messageOf, type ReferralMailAccount, type ReferralTestResult } from "@quibra/common";
import { APP_PASSWORD_HELP } from "@quibra/common/build-settings";
import { type Child, classes, h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { readPref, removePref, writePref } from "#js/lib/prefs.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { card, note, section } from "#js/ui/settings-rows.ts";
import { press } from "../kit/press.ts";
import { addNotification } from "../state/notices.ts";
import { invitationForm, resetInvitation } from "./invitations.ts";

const ADDRESS_KEY = "referral_gmail_addr";
const NAME_KEY = "referral_sender_name";

const FAILED = "✗ Failed";

const referralSettingsContent = h("div", { id: "referralSettingsContent" });
export const settingsReferral = h("div", { id: "settingsReferral" }, referralSettingsContent);

/**
 * These elements are built once and put back into the page at each drawing, so the save can read
 * them at any time and the status badge keeps its text while a test runs.
 */
const referralSenderName = accountField("referralSenderName", "text", "Your name");
const referralGmailAddr = accountField("referralGmailAddr", "email", "you@gmail.com");
const referralAppPassword = accountField("referralAppPassword", "password");
const referralAccountStatus = h("span", { id: "referralAccountStatus", role: "status" });

/** As it was last read. The host never gives the password back. */
let account: ReferralMailAccount | null = null;
/** Identifies the latest test of the connection. The outcome of any earlier one is dropped. */
let latestTest: object | undefined;

/**
 * Reads the account anew and overwrites all three fields, so anything typed but not saved is lost.
 * A failed read is reported and then drawn as if no account were connected.
 */
export async function _renderReferralSettings(): Promise<void> {
  try {
    account = await readAccount();
  } catch (error) {
    account = null;
    tellError("Could not read the mail account", messageOf(error));
  }
  resetInvitation();
  referralSenderName.value = account?.senderName ?? "";
  referralGmailAddr.value = account?.email ?? "";
  referralAppPassword.value = "";
  // The sixteen dots are only a placeholder. The value stays empty, so saving without typing a
  // password sends none.
  referralAppPassword.placeholder = account ? "•".repeat(16) : "App Password";
  // This sets the badge from the account alone. A caller that wants another text there has to set
  // it after the drawing, as the save does when its test fails.
  showAccount();
  // The same inputs go into newly built sections, and replacing what the page holds can take the
  // focus from the field in use.
  keepingFocus(referralSettingsContent, () =>
    setChildren(referralSettingsContent, accountSection(), invitationSection()),
  );
}

/** The account stays saved if its test fails. */
export async function _saveReferralAccount(): Promise<void> {
  const senderName = referralSenderName.value.trim();
  const email = referralGmailAddr.value.trim();
  const appPassword = referralAppPassword.value.trim();
  // Both checks come before the status changes, so a refused save leaves the badge as it was.
  if (email === "") {
    tellError("Missing email", "Please enter your Gmail address.");
    return;
  }
  // An empty password is accepted once an account is known, so that the name or the address can be
  // changed alone.
  if (appPassword === "" && !account) {
    tellError("Missing password", "Please enter your Google App Password.");
    return;
  }
  showStatus("Saving…");
  const { referralMail } = globalThis.quib ?? {};
  // Without a host the password is neither stored nor tested. The drawing that follows empties its
  // field.
  if (!referralMail) {
    writePref(ADDRESS_KEY, email);
    writePref(NAME_KEY, senderName);
    tellSuccess("Account saved", "SMTP sending requires the desktop app.");
    await _renderReferralSettings();
    return;
  }
  // Spreading an empty string adds no property, so an empty password leaves the key out of the
  // object instead of sending "".
  try {
    // Without a password, the host keeps the one that it has.
    await referralMail.saveAccount?.({ email, senderName, ...(appPassword && { appPassword }) });
  } catch (error) {
    // Puts the badge back from "Saving…" to the account known before. The fields keep what was
    // typed, so the user can try again.
    showAccount();
    tellError("Could not save the account", messageOf(error));
    return;
  }
  // The test can take long, and the password must not stay in its field until then.
  account = { email, senderName };
  referralAppPassword.value = "";
  const test = await testConnection();
  // A newer test or a removal has taken over and shows its own outcome, so this call must not draw
  // over it.
  if (!test) return;
  if (test.ok) {
    tellSuccess("Gmail connected", "SMTP connection verified — you can now send referrals.");
  } else {
    tellError("Connection failed", test.error || "Could not connect to Gmail SMTP.");
  }
  await _renderReferralSettings();
  // The drawing has just set the badge to "✓ Connected" if the account was read, so the failure
  // has to be shown after it.
  if (!test.ok) showStatus(FAILED);
}

/**
 * Tests the account that the host holds. The fields are not read, so changes that are typed but
 * not saved play no part.
 */
export async function _testReferralAccount(): Promise<void> {
  if (!globalThis.quib?.referralMail) {
    tellFact("Desktop only", "SMTP test requires the desktop app.");
    return;
  }
  showStatus("Testing…");
  const test = await testConnection();
  if (!test) return;
  if (test.ok) {
    showStatus("✓ Connection OK", true);
    tellSuccess("Test passed", "SMTP connection to Gmail is working.");
  } else {
    showStatus(FAILED);
    tellError("Test failed", test.error || "Could not connect.");
  }
}

export async function _removeReferralAccount(): Promise<void> {
  const { referralMail } = globalThis.quib ?? {};
  try {
    // If the host refuses, the function ends below with the account, the fields and the badge
    // unchanged.
    await referralMail?.removeAccount?.();
  } catch (error) {
    tellError("Could not remove the account", messageOf(error));
    return;
  }
  // Makes a test that is still running return undefined, so its outcome cannot appear after the
  // account is gone.
  latestTest = undefined;
  if (!referralMail) for (const key of [ADDRESS_KEY, NAME_KEY]) removePref(key);
  tellFact("Account removed", "Gmail account disconnected.");
  await _renderReferralSettings();
}

/**
 * The address decides: a missing or empty one means no account, while a missing name becomes an
 * empty string. Errors of the host are passed on to the caller.
 */
async function readAccount(): Promise<ReferralMailAccount | null> {
  const { referralMail } = globalThis.quib ?? {};
  if (referralMail) return (await referralMail.getAccount?.()) ?? null;
  const email = readPref(ADDRESS_KEY);
  return email ? { email, senderName: readPref(NAME_KEY) ?? "" } : null;
}

/** Returns undefined if the account has been removed, or is being tested anew. */
async function testConnection(): Promise<ReferralTestResult | undefined> {
  // A new object equals only itself. If Test is pressed twice, the second call replaces the token,
  // so the first returns undefined and only the second reports.
  const own = {};
  latestTest = own;
  let result: ReferralTestResult | undefined;
  try {
    result = await globalThis.quib?.referralMail?.test?.();
  } catch (error) {
    // A throw becomes a failed result, so callers have one kind of failure to handle.
    result = { ok: false, error: messageOf(error) };
  }
  // A host without a test method counts as failed with an empty error, which makes the callers
  // fall back to their own wording.
  return latestTest === own ? (result ?? { ok: false, error: "" }) : undefined;
}

function accountSection(): HTMLElement {
  const helpPage = { href: APP_PASSWORD_HELP, target: "_blank", rel: "noopener" };
  const password = "Google App Password";
  // If the build sets no help address, the words stand as plain text instead of a link.
  const intro = h(
    "span",
    {},
    "Connect your Gmail to send referral invitations directly from the app. Requires a ",
    APP_PASSWORD_HELP === "" ? password : h("a", helpPage, password),
    " (2-Step Verification must be enabled).",
  );
  // Without an account, the entries for Test and Remove are null and only Connect is offered.
  const buttons: Child[] = [
    textButton(account ? "Update" : "Connect", account ? undefined : "primary", {
      "data-key": "save",
      ...press("_saveReferralAccount"),
    }),
    account &&
      textButton("Test", undefined, { "data-key": "test", ...press("_testReferralAccount") }),
    account &&
      textButton("Remove", undefined, {
        class: "quib-btn settings__danger",
        "data-key": "remove",
        ...press("_removeReferralAccount"),
      }),
  ];
  const fields = h(
    "div",
    { class: "referral-fields" },
    labelled("Your name", referralSenderName),
    labelled("Gmail address", referralGmailAddr),
    labelled("App password", referralAppPassword),
    h("div", { class: "about__actions" }, ...buttons, referralAccountStatus),
  );
  return section({ title: "Google Account", intro }, card(fields));
}

function invitationSection(): HTMLElement {
  const title = "Send Invitations";
  if (!account) {
    const text = "Connect your Google account above to send referral invitations.";
    const waiting = section({ title }, card(note(text)));
    waiting.classList.add("referral-waiting");
    // Keeps the waiting section out of reach of both pointer and keyboard until an account is
    // connected.
    waiting.inert = true;
    return waiting;
  }
  const privacy = h(
    "div",
    { class: "settings__note" },
    h("div", { class: "quib-caption" }, "Privacy"),
    h("p", {}, "Emails are sent directly from your Gmail account via SMTP."),
    h(
      "p",
      {},
      "Your credentials are stored locally on this device — never sent to Quibra servers.",
    ),
  );
  return section({ title }, card(invitationForm, privacy));
}

function accountField(id: string, type: string, placeholder = ""): HTMLInputElement {
  // A browser must not offer to keep the password.
  const autocomplete = type === "password" ? "new-password" : "off";
  return h("input", {
    id,
    type,
    class: "quib-field",
    placeholder,
    autocomplete,
    "data-key": id,
    // The fields are not in a form, so Enter has to be handled here. An Enter that confirms
    // composed text, or repeats because the key is held, must not save.
    onkeydown({ key, isComposing, repeat }) {
      if (key === "Enter" && !isComposing && !repeat) void _saveReferralAccount();
    },
  });
}

/**
 * "Connected" here means that an account is known, not that its connection has been tested.
 */
function showAccount(): void {
  if (account) showStatus("✓ Connected", true);
  else showStatus("Not configured");
}

function showStatus(text: string, isConnected = false): void {
  referralAccountStatus.textContent = text;
  referralAccountStatus.className = classes("referral-badge", isConnected && "connected");
}

function tellSuccess(title: string, body: string): void {
  addNotification({ severity: "success", title, body });
}

function tellFact(title: string, body: string): void {
  addNotification({ severity: "info", title, body });
}

function tellError(title: string, body: string): void {
  addNotification({ severity: "error", title, body });
}
