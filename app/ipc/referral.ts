/** The user's mail account, and the invitations sent from it. */

import type { Channels } from "../channels.ts";
import type { HostServices } from "./services.ts";

export function register(channels: Channels, { referralMail }: HostServices): void {
  // Handed over as a bare function, here and for the test and the sending, so these methods must
  // work without their object as `this`.
  channels.handle("referralMail.getAccount", referralMail.getAccount);
  channels.handle("referralMail.saveAccount", async (account) => {
    // The page is told "ok" only once the account is saved. A rejection passes on to the channels
    // instead.
    await referralMail.saveAccount(account);
    return { ok: true };
  });
  channels.handle("referralMail.removeAccount", async () => {
    await referralMail.removeAccount();
    return { ok: true };
  });
  channels.handle("referralMail.test", referralMail.testConnection);
  channels.handle("referralMail.send", referralMail.sendReferrals);
}
