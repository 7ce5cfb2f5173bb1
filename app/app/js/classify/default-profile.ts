import type { ClassifyProfile } from "@quibra/sieve";

/** What every household starts from. Its own names come from the user's aliases. */
export const DEFAULT_PROFILE = {
  payrollEmployers: {},
  paypalMerchants: {},
  knownMerchants: {},
} satisfies ClassifyProfile;
