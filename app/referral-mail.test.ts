/*
 * Drives the mailer against an SMTP server on this machine, over TLS, with a credential store that
 * lives in memory. A test saves an account, calls the mailer, and then compares its answers with
 * the mails that arrived, the store and the files on disk. Further mailers from `start` share the
 * store and the settings file but not what an earlier one held in memory, which is how a restart
 * is played.
 */
import { readFileSync } from "node:fs";
import { createServer } from "node:net";
import { text } from "node:stream/consumers";
import { SMTPServer } from "smtp-server";
import { beforeEach, expect, test, vi } from "vitest";
import { makeCertificate } from "./lib/test-certificate.ts";
import type { Credential } from "./mail/credential-store.ts";
import { saveMainSettings } from "./main-settings.ts";
import { createReferralMail } from "./referral-mail.ts";
import { emptyHome, freePort, inData, listen } from "./testing.ts";

/**
 * The server shows it and the mailer gets it as its authority, so the TLS handshake succeeds
 * without any check being turned off.
 */
const CERTIFICATE = makeCertificate();
const PASSWORD = crypto.randomUUID();
const ANN = { email: "ann@example.com", appPassword: PASSWORD };
const INVITE = { recipients: ["bo@example.com"], referralLink: "https://quibra.example/?a&b" };

/**
 * Joining turns both buffers into one text, so a single check covers the settings and the log. It
 * throws when either file does not exist.
 */
const onDisk = () =>
  ["settings.json", "quibra.log"].map((name) => readFileSync(inData(name))).join();

beforeEach(emptyHome);

/** The system's store, which a test can lock. */
function createStore() {
  const store = { password: null as string | null, isLocked: false };
  const change = async (password: string | null) => {
    if (store.isLocked) throw new Error("The store is locked");
    store.password = password;
  };
  const credential: Credential = {
    // Sets the password to what it already is, only to pass the lock: a locked store refuses reads
    // as it refuses writes.
    get: () => change(store.password).then(() => store.password),
    set: change,
    delete: () => change(null),
  };
  // Adds the methods to the same object instead of a copy, so a test that sets `isLocked` changes
  // what they see.
  return Object.assign(store, credential);
}

async function setUp() {
  const mails: { from: unknown; to: string[]; headers: string; body: string }[] = [];
  // Must call `accept`, or the session would never go on. Its calls count the connections.
  const onConnect = vi.fn((_session, accept) => accept());
  const server = new SMTPServer({
    ...CERTIFICATE,
    secure: true,
    disableReverseLookup: true,
    onConnect,
    onAuth: ({ username, password }, _session, done) =>
      password === PASSWORD ? done(null, { user: username }) : done(new Error("Wrong")),
    // Refuses a single recipient while the session stays open, so the next mail can use the same
    // connection.
    onRcptTo: ({ address }, _session, done) =>
      done(address.startsWith("nobody") ? new Error("No such user") : null),
    async onData(stream, { envelope }, done) {
      const [headers = "", ...rest] = (await text(stream)).split("\r\n\r\n");
      // Undoes quoted-printable by way of URI decoding: soft line breaks go, then "=E2=80=94"
      // becomes "%E2%80%94" and decodes to a dash. Real percent signs have to be escaped first, or
      // they would be taken for codes.
      const quoted = rest.join("").replaceAll("=\r\n", "").replaceAll("%", "%25");
      mails.push({
        from: envelope.mailFrom,
        to: envelope.rcptTo.map(({ address }) => address),
        headers,
        body: decodeURIComponent(quoted.replaceAll("=", "%")),
      });
      // Comes after the push, so a mail is in the list by the time the sender hears that it was
      // accepted.
      done();
    },
  }).on("error", () => {});
  const port = await listen(server.server);
  const store = createStore();
  /** Each call is another run of the host. */
  const start = (place = {}) =>
    createReferralMail(store, { host: "127.0.0.1", port, tls: { ca: CERTIFICATE.cert }, ...place });
  return { mailer: start(), start, store, mails, onConnect };
}

test("each recipient gets a mail of their own over one connection, also after one was refused", async () => {
  const { mailer, mails, onConnect } = await setUp();
  await mailer.saveAccount(ANN);
  // The refused address stands in the middle, so the mail to the last one shows that the loop went
  // on.
  const recipients = ["bo@example.com", "nobody@example.com", "cy@example.com"];
  expect(await mailer.sendReferrals({ ...INVITE, recipients, message: 'Try <b>"it"' })).toEqual({
    ok: true,
    sent: 2,
    errors: [{ to: "nobody@example.com", error: expect.stringContaining("No such user") }],
  });
  expect(onConnect).toHaveBeenCalledOnce();
  expect(mails.map(({ to }) => to)).toEqual([["bo@example.com"], ["cy@example.com"]]);
  // No sender name was saved, so the part of the address before the @ takes its place.
  expect(mails[0]?.headers).toContain("From: ann <ann@example.com>\r\nTo: bo@example.com\r\n");
  expect(mails[0]?.headers).toContain("Subject: ann thinks you'd love Quibra");
  expect(mails[0]?.body).toContain('>"Try &lt;b&gt;&quot;it&quot;"<');
  expect(mails[0]?.body).toMatch(/href="https:\/\/quibra.example\/\?a&amp;b".*Quibra — Free/);
  await mailer.sendReferrals({ ...INVITE, referralLink: "" });
  expect(mails.at(-1)?.body).not.toContain("<a ");
  for (const secret of [PASSWORD, "bo@", "Try", "quibra.example"]) {
    expect(onDisk()).not.toContain(secret);
  }
});

// A comma, a line break and angle brackets each have a meaning in a mail header. Control
// characters are removed from the name, and the rest has to arrive as one quoted name.
test.each([
  ["Lee, Ann", '"Lee, Ann"'],
  ["Ann\r\nBcc: eve@example.com", '"AnnBcc: eve@example.com"'],
  ["Eve <eve@example.com>", '"Eve <eve@example.com>"'],
])("the name %j makes no other sender or recipient", async (senderName, shown) => {
  const { mailer, mails } = await setUp();
  await mailer.saveAccount({ ...ANN, senderName });
  await mailer.sendReferrals(INVITE);
  // Looks at the envelope, which decides where a mail goes, whatever its headers show. The array
  // must match in length too, so a second mail would fail here.
  expect(mails).toMatchObject([{ from: { address: ANN.email }, to: INVITE.recipients }]);
  expect(mails[0]?.headers).toContain(`From: ${shown} <ann@example.com>\r\n`);
  expect(mails[0]?.body).not.toMatch(/italic|<eve/);
});

test.each(["bo@example.com\r\nRCPT TO:<eve@example.com>", "bo@example.com,eve@example.com", ""])(
  "nothing is sent to or from %j",
  async (address) => {
    const { mailer, mails } = await setUp();
    const error = expect.stringContaining("Invalid email address");
    await mailer.saveAccount(ANN);
    // A bad recipient fails alone, inside the loop, and ends up in the list of errors.
    expect(await mailer.sendReferrals({ recipients: [address] })).toMatchObject({
      sent: 0,
      errors: [{ error }],
    });
    await mailer.saveAccount({ email: address });
    // A bad sender is found before the loop, while connecting, so the whole call fails. The
    // password saved before is still held, so only the address is at fault.
    expect(await mailer.sendReferrals(INVITE)).toEqual({ ok: false, error });
    expect(await mailer.testConnection()).toEqual({ ok: false, error });
    expect(mails).toEqual([]);
  },
);

test("refuses a call without an account, without recipients or with too many", async () => {
  const { mailer, onConnect } = await setUp();
  const refusal = (error: string) => ({ ok: false, error });
  expect(await mailer.testConnection()).toEqual(refusal("No account configured"));
  expect(await mailer.sendReferrals()).toEqual(refusal("No account configured"));
  await mailer.saveAccount(ANN);
  expect(await mailer.sendReferrals()).toEqual(refusal("No recipients"));
  // Eleven is one more than the limit.
  expect(await mailer.sendReferrals({ recipients: Array(11).fill("bo@example.com") })).toEqual(
    refusal("Maximum 10 recipients per send"),
  );
  // All these refusals come before a transport is made.
  expect(onConnect).not.toHaveBeenCalled();
});

test("the test says what is wrong", async () => {
  const { mailer, start } = await setUp();
  // Runs the test from a new mailer whose `place` overrides the server's settings. The account
  // comes from the settings file.
  const failure = async (place: object) =>
    Reflect.get(await start(place).testConnection(), "error");
  await mailer.saveAccount(ANN);
  expect(await mailer.testConnection()).toEqual({ ok: true });

  const unreachable = "Could not connect to Gmail SMTP — check your internet";
  expect(await failure({ port: await freePort() })).toBe(unreachable);
  // Takes the connection but never says a word, so the TLS handshake hangs until the 50 ms are
  // over. That error has ETIMEDOUT in its code and not in its message.
  const silent = await listen(createServer());
  expect(await failure({ port: silent, connectionTimeout: 50 })).toBe(unreachable);
  // Replaces the settings that held the authority, so the certificate is no longer accepted. An
  // error without a wording of its own is passed on as it is.
  expect(await failure({ tls: {} })).toMatch(/self.signed certificate/);
  await mailer.saveAccount({ ...ANN, appPassword: "wrong" });
  expect(await failure({})).toBe("Invalid credentials — check your email and App Password");
});

test("a wrong password is tried once, however many are invited", async () => {
  const { mailer, onConnect } = await setUp();
  await mailer.saveAccount({ ...ANN, appPassword: "wrong" });
  const error = expect.stringContaining("Invalid login");
  // The first failed login is remembered and reported for the second recipient as well, without
  // another try.
  expect(
    await mailer.sendReferrals({ recipients: ["bo@example.com", "cy@example.com"] }),
  ).toMatchObject({ sent: 0, errors: [{ error }, { error }] });
  expect(onConnect).toHaveBeenCalledOnce();
});

test("the password lies in the system's store, stays through a save without one, and goes with the account", async () => {
  const { mailer, start, store } = await setUp();
  await mailer.saveAccount({ email: ANN.email });
  expect(await mailer.getAccount()).toBeNull();
  await mailer.saveAccount(ANN);
  // A new mailer holds no password, so it must take the one in the store and keep it through this
  // save.
  await start().saveAccount({ email: ANN.email, senderName: "Ann" });
  expect(await start().getAccount()).toEqual({ email: ANN.email, senderName: "Ann" });
  expect(await start().testConnection()).toEqual({ ok: true });

  // Neither call waits for the other here; the queue does that. Without it the removal would
  // overtake the save, which waits for the store, and the save would then write the account back.
  await Promise.all([mailer.saveAccount({ email: ANN.email }), mailer.removeAccount()]);
  expect(store.password).toBeNull();
  expect(readFileSync(inData("settings.json"), "utf8")).toBe("{}");
});

test("without a store the password lasts for this run, and never reaches the disk", async () => {
  const { mailer, start, store } = await setUp();
  store.isLocked = true;
  await mailer.saveAccount(ANN);
  // The store can't be read either, so the password has to come from the mailer's own memory.
  await mailer.saveAccount({ email: ANN.email, senderName: "Ann" });
  expect(await mailer.testConnection()).toEqual({ ok: true });
  expect(onDisk()).not.toContain(PASSWORD);
  expect(await start().getAccount()).toBeNull();
});

test("a password in an old settings file works, and goes only once the store has taken it", async () => {
  const { start, store } = await setUp();
  // Puts the password into the settings file itself, where earlier versions kept it.
  saveMainSettings({ referralMail: ANN });
  store.isLocked = true;
  await start().saveAccount({ email: ANN.email });
  // Only the file can supply the password to this new mailer, so the save under the locked store
  // must have left it there.
  expect(await start().testConnection()).toEqual({ ok: true });

  store.isLocked = false;
  // Now the password moves: it is read from the file, taken by the store, and left out when the
  // account is written again.
  await start().saveAccount({ email: ANN.email });
  expect(store.password).toBe(PASSWORD);
  expect(onDisk()).not.toContain(PASSWORD);
});
