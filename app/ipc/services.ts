/** What the host offers to the modules that answer the page. */

import type { AutoUpdate } from "../auto-updater.ts";
import type { HostContext } from "../lib/host-context.ts";
import type { Logger } from "../logger.ts";
import type { MainSettings } from "../main-settings.ts";
import type { ReferralMail } from "../referral-mail.ts";
import type { serviceRunner } from "../service-runner.ts";
import type { SyncHelper } from "../sync-helper.ts";
import type { UpdateClient } from "../update/update-client.ts";

export interface HostServices extends Omit<HostContext, "channels"> {
  log: Logger;
  syncHelper: SyncHelper;
  getUserId(): string;
  serviceRunner: typeof serviceRunner;
  updateClient: UpdateClient;
  autoUpdate: AutoUpdate;
  referralMail: ReferralMail;
  loadMainSettings(): MainSettings;
  saveMainSettings(settings: MainSettings): void;
  rescanAll(): number;
  /** Returns the developer API's port, or undefined while the API does not run. */
  getDebugPort(): number | undefined;
}
