/** Linked bank accounts. This build cannot link any, so there is nothing to fetch at the start. */

export const BankConnect = {
  async autoRefreshOnLaunch(): Promise<void> {},
};
