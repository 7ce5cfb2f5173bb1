/** Sends invitations to try Quibra, from the user's own mail account. */

import {
  createQueue,
  isRecord,
  messageOf,
  type ReferralInvite,
  type ReferralMailAccount,
  type ReferralSendResult,
  type ReferralTestResult,
} from "@quibra/common";
import { SMTP_HOST } from "@quibra/common/build-settings";
import type { SMTPPoolOptions } from "nodemailer/lib/smtp-pool";
import { createLogger } from "./logger.ts";
import type { Credential } from "./mail/credential-store.ts";
import { invitationHtml } from "./mail/referral-text.ts";
import { loadMainSettings, saveMainSettings } from "./main-settings.ts";

export interface ReferralMail {
  /** Null unless there is an account with a password. The password never leaves this module. */
  getAccount(): Promise<ReferralMailAccount | null>;
  /** Without a password, the one that is held stays. */
  saveAccount(account: NewAccount): Promise<void>;
  removeAccount(): Promise<void>;
  testConnection(): Promise<ReferralTestResult>;
  sendReferrals(invite?: Partial<ReferralInvite>): Promise<ReferralSendResult>;
}

type NewAccount = Pick<StoredAccount, "email"> & Partial<StoredAccount>;

interface StoredAccount extends ReferralMailAccount {
  /** Earlier versions kept the password here, in the clear. */
  appPassword: string;
}

const MAX_RECIPIENTS = 10;
const NO_ACCOUNT = { ok: false, error: "No account configured" } as const;

const CONNECTION = {
  host: SMTP_HOST || "smtp.gmail.com",
  port: 465,
  secure: true,
  connectionTimeout: 10_000,
  greetingTimeout: 8_000,
  socketTimeout: 15_000,
  // A server that offers no login must not pass for one that took the password.
  forceAuth: true,
  // One connection for all mails of a call.
  pool: true,
  maxConnections: 1,
  maxRequeues: 0,
} as const;

const log = createLogger("ReferralMail");

export function createReferralMail(
  credential: Credential,
  server: Pick<SMTPPoolOptions, "host" | "port" | "tls"> = {},
): ReferralMail {
  /** A password that the system's store did not take lasts until the host quits. */
  let unstoredPassword: string | undefined;
  /** The store may keep a change waiting until the user has unlocked it; the next one must not pass. */
  const enqueue = createQueue();

  async function findPassword(account: StoredAccount | undefined): Promise<string> {
    const held = unstoredPassword ?? (await credential.get().catch(() => null));
    return held || account?.appPassword || "";
  }

  async function keepPassword(password: string): Promise<void> {
    try {
      await credential.set(password);
      unstoredPassword = undefined;
    } catch (error) {
      unstoredPassword = password;
      log.warn("Password kept for this run only", { error: messageOf(error) });
    }
  }

  async function save({ email, appPassword, senderName }: NewAccount): Promise<void> {
    const before = readAccount();
    const password = appPassword || (await findPassword(before));
    if (password) await keepPassword(password);
    // The only copy that outlasts this run goes when the store has taken its place, not before.
    const inTheClear = (unstoredPassword && before?.appPassword) || undefined;
    writeAccount({ email, senderName: senderName || "", appPassword: inTheClear });
    log.info("Account saved", { email });
  }

  async function remove(): Promise<void> {
    writeAccount(undefined);
    unstoredPassword = undefined;
    await credential.delete().catch((error) => {
      log.warn("Could not remove the stored password", { error: messageOf(error) });
    });
    log.info("Account removed");
  }

  async function connect(account: StoredAccount) {
    checkAddress(account.email);
    const auth = { user: account.email, pass: await findPassword(account) };
    // Few users ever need it, and every start would pay for it.
    const { createTransport } = await import("nodemailer");
    return createTransport({ ...CONNECTION, ...server, auth });
  }

  async function sendEach(account: StoredAccount, invite: Partial<ReferralInvite>) {
    const name = senderNameOf(account);
    const mail = {
      // As fields, because in a line of text a comma or a bracket in the name would make other addresses.
      from: { name, address: account.email },
      subject: `${name} thinks you'd love Quibra`,
      html: invitationHtml(name, invite),
    };
    const errors: { to: string; error: string }[] = [];
    let sent = 0;
    let hopeless: unknown;
    const transport = await connect(account);
    for (const to of invite.recipients ?? []) {
      try {
        if (hopeless) throw hopeless;
        checkAddress(to);
        await transport.sendMail({ ...mail, to: { name: "", address: to } });
        sent += 1;
      } catch (error) {
        // Ten wrong logins in a row may get the account locked, and ten time-outs take minutes.
        if (["EAUTH", "ETIMEDOUT"].includes(codeOf(error))) hopeless = error;
        const failure = { to, error: messageOf(error) };
        log.warn("Send failed", failure);
        errors.push(failure);
      }
    }
    transport.close();
    log.info("Referrals sent", { sent, failed: errors.length });
    return { sent, errors };
  }

  return {
    async getAccount() {
      const account = readAccount();
      if (!account?.email || !(await findPassword(account))) return null;
      return { email: account.email, senderName: account.senderName };
    },
    saveAccount: (account) => enqueue(() => save(account)),
    removeAccount: () => enqueue(remove),
    async testConnection() {
      const account = readAccount();
      if (!account) return NO_ACCOUNT;
      try {
        const transport = await connect(account);
        await transport.verify().finally(() => transport.close());
        return { ok: true };
      } catch (error) {
        log.warn("SMTP test failed", { error: messageOf(error) });
        return { ok: false, error: explain(error) };
      }
    },
    async sendReferrals(invite) {
      const account = readAccount();
      if (!account) return NO_ACCOUNT;
      if (!Array.isArray(invite?.recipients) || invite.recipients.length === 0) {
        return { ok: false, error: "No recipients" };
      }
      if (invite.recipients.length > MAX_RECIPIENTS) {
        return { ok: false, error: `Maximum ${MAX_RECIPIENTS} recipients per send` };
      }
      try {
        return { ok: true, ...(await sendEach(account, invite)) };
      } catch (error) {
        return { ok: false, error: messageOf(error) };
      }
    },
  };
}

function readAccount(): StoredAccount | undefined {
  const stored = loadMainSettings().referralMail;
  if (!isRecord(stored)) return undefined;
  const text = (field: string) => String(stored[field] ?? "");
  return { email: text("email"), senderName: text("senderName"), appPassword: text("appPassword") };
}

function writeAccount(referralMail: Partial<StoredAccount> | undefined): void {
  saveMainSettings({ ...loadMainSettings(), referralMail });
}

function senderNameOf({ email, senderName }: ReferralMailAccount): string {
  return senderName.replace(/\p{Cc}/gu, "") || email.replace(/@.*/, "");
}

/** Refuses what could pass for several addresses, or add a header or a command. The server judges the rest. */
function checkAddress(address: unknown): void {
  if (typeof address === "string" && /^[^\p{Cc}\s<>(),;]+$/u.test(address)) return;
  throw new Error(`Invalid email address: ${JSON.stringify(address)}`);
}

function codeOf(error: unknown): string {
  return String(isRecord(error) && error.code);
}

function explain(error: unknown): string {
  const message = messageOf(error);
  // The library's own time-outs have the word in their code only.
  const told = `${message} ${codeOf(error)}`;
  if (told.includes("Invalid login"))
    return "Invalid credentials — check your email and App Password";
  if (/ECONNREFUSED|ETIMEDOUT/.test(told)) {
    return "Could not connect to Gmail SMTP — check your internet";
  }
  return message;
}
