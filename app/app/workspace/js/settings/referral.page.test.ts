/*
 * Drives the referral settings in a browser page, from connecting a mail account to sending
 * invitations. The tests put a fake mail host on globalThis.quib or go without one, act on the
 * form as a user would, and compare the badge, the recipient chips, the calls to the host and the
 * notices. Storage, notices and the host are shared by the whole page, so they are reset around
 * each test.
 */
import type { Quib, ReferralSendResult, ReferralTestResult } from "@quibra/common";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { click, fail, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { clearAllNotifications, NOTIFICATIONS } from "../state/notices.ts";
import { showRows } from "../testing.ts";
import { _renderReferralSettings } from "./referral.ts";
import { closeSettings, openSettings } from "./settings.ts";

/**
 * Random in each run, so a match in the storage, the log or the page can only stem from what the
 * test typed.
 */
const PASSWORD = crypto.randomUUID();
const ANN = { email: "ann@example.com", senderName: "<b>Ann" };

const notices = () => NOTIFICATIONS.map(({ title, body }) => `${title}: ${body}`);
const badge = () => one("#referralAccountStatus").textContent;
/**
 * Polls, because a click does not wait for the calls to the host that it starts.
 */
const sees = (selector: string) => expect.poll(() => texts(selector));

/** A host with a mail account, which the test can take away. */
function mailHost(account: typeof ANN | null = ANN) {
  // The functions share this account: after a save or a removal, getAccount answers with the new
  // state. The password is accepted but not kept.
  const mail = {
    account,
    getAccount: vi.fn(async () => mail.account),
    saveAccount: vi.fn(
      async ({ email, senderName = "" }: typeof ANN & { appPassword?: string }) => {
        mail.account = { email, senderName };
        return { ok: true as const };
      },
    ),
    removeAccount: vi.fn(async () => {
      mail.account = null;
      return { ok: true as const };
    }),
    test: vi.fn(async (): Promise<ReferralTestResult> => ({ ok: true })),
    send: vi.fn(async (): Promise<ReferralSendResult> => ({ ok: true, sent: 1, errors: [] })),
  };
  // Only the mail part of the host exists here, hence the cast by way of unknown.
  globalThis.quib = { referralMail: mail } as unknown as Quib;
  return mail;
}

/**
 * Waits for a render of its own, so that the account is on the page before the test goes on.
 */
async function open(): Promise<void> {
  openSettings("referral");
  await _renderReferralSettings();
}

/**
 * Filling replaces the text of the field, so an address that was refused does not run into the
 * next one.
 */
async function invite(...addresses: string[]): Promise<void> {
  for (const address of addresses) {
    await userEvent.fill(one("#referralEmailInput"), address);
    await userEvent.keyboard("{Enter}");
  }
}

beforeEach(async () => {
  localStorage.clear();
  onTestFinished(() => {
    closeSettings();
    globalThis.quib = undefined;
  });
  await showRows([]);
  // Comes last, so that each test starts with an empty list whatever the setup has told.
  clearAllNotifications();
});

test("an account is connected, tested, updated and removed, and its password stays nowhere", async () => {
  const mail = mailHost(null);
  const log = vi.spyOn(console, "log");
  await open();
  expect(badge()).toBe("Not configured");
  expect(await seriousAxeFindings()).toEqual([]);
  // The form is still empty, which gives the notice of the missing email. The second click has an
  // address but no password and gives the next notice.
  await click("button", "Connect");
  await userEvent.fill(one("#referralGmailAddr"), ` ${ANN.email} `);
  await click("button", "Connect");
  const passwordField = one<HTMLInputElement>("#referralAppPassword");
  await userEvent.fill(passwordField, PASSWORD);
  // The refusal repeats what the password field holds while the test runs. The notice expected
  // below ends right after "Invalid", so the field must be empty by then.
  mail.test.mockImplementationOnce(async () => {
    return { ok: false, error: `<b>Invalid${passwordField.value}` };
  });
  await userEvent.keyboard("{Enter}");
  await sees("#referralAccountStatus").toEqual(["✗ Failed"]);
  expect(document.activeElement).toBe(passwordField);
  // The address was typed with spaces around it and arrives trimmed.
  expect(mail.saveAccount).toHaveBeenCalledWith({
    ...{ email: ANN.email, senderName: "", appPassword: PASSWORD },
  });

  // No password is typed again, so none goes along with this save.
  await click("button", "Update");
  await sees("#referralAccountStatus").toEqual(["✓ Connected"]);
  expect(mail.saveAccount).toHaveBeenLastCalledWith({ email: ANN.email, senderName: "" });
  await click("button", "Test");
  await sees("#referralAccountStatus").toEqual(["✓ Connection OK"]);
  // Only the first removal fails. The account is still there after it, so the second click can
  // remove it.
  mail.removeAccount.mockImplementationOnce(async () => fail());
  await click("button", "Remove");
  await click("button", "Remove");
  await sees("#referralAccountStatus").toEqual(["Not configured"]);
  expect(notices()).toEqual([
    "Missing email: Please enter your Gmail address.",
    "Missing password: Please enter your Google App Password.",
    "Connection failed: <b>Invalid",
    "Gmail connected: SMTP connection verified — you can now send referrals.",
    "Test passed: SMTP connection to Gmail is working.",
    "Could not remove the account: Failed on purpose",
    "Account removed: Gmail account disconnected.",
  ]);
  // Gathers the places where the password could linger: the local storage, the logged calls and
  // the markup of the page.
  const kept = JSON.stringify([{ ...localStorage }, log.mock.calls]) + document.body.innerHTML;
  expect(kept).not.toContain(PASSWORD);
});

test("a save or a test that fails leaves neither its words nor a false state", async () => {
  const mail = mailHost();
  await open();
  // The save fails, but the account from before still stands, so the badge has to return to
  // connected.
  mail.saveAccount.mockImplementationOnce(async () => fail());
  await click("button", "Update");
  await sees("#referralAccountStatus").toEqual(["✓ Connected"]);
  mail.test.mockImplementationOnce(async () => fail());
  await click("button", "Test");
  await sees("#referralAccountStatus").toEqual(["✗ Failed"]);
  expect(notices()).toEqual([
    "Could not save the account: Failed on purpose",
    "Test failed: Failed on purpose",
  ]);
});

test("an account that is removed during its test is neither connected nor failed", async () => {
  const mail = mailHost();
  let answer = (_: ReferralTestResult) => {};
  // The executor runs at once, so answer is the resolve function before the page opens, and the
  // test stays pending until it is called.
  mail.test.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  await open();
  await click("button", "Test");
  await click("button", "Remove");
  await sees("#referralAccountStatus").toEqual(["Not configured"]);
  answer({ ok: true });
  // Gives the late answer a frame to take effect. Polling would not do, as the badge already shows
  // the expected text.
  await new Promise(requestAnimationFrame);
  expect(badge()).toBe("Not configured");
  expect(notices()).toEqual(["Account removed: Gmail account disconnected."]);
});

test("recipients are checked, listed once and at most ten", async () => {
  mailHost();
  await open();
  const send = one<HTMLButtonElement>("#referralSendBtn");
  // The first address lacks a top-level domain and is refused. The third equals the second once
  // trimmed and is dropped without a notice, while the fourth differs in case and counts as
  // another recipient.
  await invite("bo@example", "bo@example.com", " bo@example.com ", "Bo@example.com");
  expect(texts("#referralChips .quib-cut")).toEqual(["bo@example.com", "Bo@example.com"]);
  await invite(...Array.from({ length: 9 }, (_, index) => `${index}@example.com`));
  expect(texts("#referralChips .quib-cut").length).toBe(10);
  expect(one<HTMLInputElement>("#referralEmailInput").value).toBe("8@example.com");
  expect(notices()).toEqual([
    "Invalid email: Please enter a valid email address.",
    "Limit reached: Maximum 10 recipients per send.",
  ]);
  // Send must stay enabled down to the last recipient. Removing that one disables it and moves the
  // focus to the address field.
  for (let left = 10; left > 0; left -= 1) {
    expect(send.disabled).toBe(false);
    await click("#referralChips button");
  }
  expect([send.disabled, document.activeElement?.id]).toEqual([true, "referralEmailInput"]);
});

const failures = [{ to: "cy@example.com", error: "<b>No such user" }];

// Each case gives the host's answer, the status line, the number of chips left and the notices. A
// send that reached somebody clears the form, including the address that failed. One that reached
// nobody keeps both recipients for another try.
test.each<
  [string, () => Promise<ReferralSendResult>, status: string, chips: number, told: string[]]
>([
  [
    "in part",
    async () => ({ ok: true, sent: 2, errors: failures }),
    ...(["2 sent (1 failed)", 0, ["Referrals sent: 2 invitations sent via Gmail."]] as const),
  ],
  ["whole", async () => ({ ok: true, sent: 0, errors: failures }), "<b>No such user", 2, []],
  ["at once", async () => ({ ok: false, error: "" }), "Send failed", 2, []],
  ["on the way", async () => fail(), "Send failed — check your connection.", 2, []],
] as never)("a send that failed %s says so", async (_, answer, status, chips, told) => {
  const mail = mailHost();
  mail.send.mockImplementationOnce(answer);
  await open();
  await invite("bo@example.com", "cy@example.com");
  // Sent without the outer spaces, but a failed send leaves the field just as it was typed.
  await userEvent.fill(one("#referralMessage"), " Try it ");
  await click("#referralSendBtn");
  await sees("#referralSendStatus").toEqual([status]);
  expect(mail.send).toHaveBeenCalledWith({
    recipients: ["bo@example.com", "cy@example.com"],
    ...{ message: "Try it", referralLink: "" },
  });
  expect(texts("#referralChips > *").length).toBe(chips);
  // With recipients left, the focus stays on Send for another try. After a cleared list it goes to
  // the address field.
  expect(document.activeElement?.id).toBe(chips ? "referralSendBtn" : "referralEmailInput");
  expect(one<HTMLTextAreaElement>("#referralMessage").value).toBe(chips ? " Try it " : "");
  expect(notices()).toEqual(told);
});

// Connecting counts as done even without a host, whereas testing and sending only answer that they
// need the desktop app.
test("without a host, the address and the name are kept, and nothing is sent", async () => {
  await open();
  await userEvent.fill(one("#referralGmailAddr"), ANN.email);
  await userEvent.fill(one("#referralAppPassword"), PASSWORD);
  await click("button", "Connect");
  await sees("#referralAccountStatus").toEqual(["✓ Connected"]);
  await click("button", "Test");
  await invite("bo@example.com");
  await click("#referralSendBtn");
  await sees("#referralSendStatus").toEqual(["SMTP sending requires the desktop app."]);
  // The send adds no notice of its own, as its answer stands in the status line.
  expect(notices()).toEqual([
    "Account saved: SMTP sending requires the desktop app.",
    "Desktop only: SMTP test requires the desktop app.",
  ]);
  expect(JSON.stringify({ ...localStorage })).not.toContain(PASSWORD);
});
