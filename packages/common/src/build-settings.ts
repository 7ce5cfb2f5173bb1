/** Settings that a release can fill in. The public sources leave all of them empty. */

/** Machines, by host name, on which the application always starts in developer mode. */
export const DEVELOPER_HOSTS: readonly string[] = [];

/** The product's website, without a final "/". Without one, nothing links to it. */
export const WEBSITE: string = "";

/** Where the demo's visitors download the desktop application. Without it, nothing leads there. */
export const DOWNLOAD_PAGE: string = "";

/** The line about who owns the product, which the About tab shows. */
export const OWNERSHIP_NOTICE: string = "";

/** The update feed's base address: https, without a final "/". Without one, nothing is updated. */
export const UPDATE_FEED: string = "";

/** The server that takes invitation mail, over TLS. Without one it is Gmail's. */
export const SMTP_HOST: string = "";

/** The chat relay's base address: https, without a final "/". Without one, Chat cannot answer. */
export const CHAT_RELAY: string = "";

/** The mail provider's page about app passwords. Without one, nothing links to it. */
export const APP_PASSWORD_HELP: string = "";

// The workspace's outside services follow. A service is off until all of its settings are filled in.
// Their addresses are https, or http on this machine, without a final "/".

/** The project token of the product analytics. */
export const MIXPANEL_TOKEN: string = "";

/** The product analytics. Events are posted to its path "/track". */
export const MIXPANEL_URL: string = "";

/** The maker's worker between Quibra and the bank-data aggregator, whose access tokens it keeps. */
export const PLAID_WORKER_URL: string = "";

/** The bank-data aggregator. Its dialog may also use the subdomains of this address. */
export const PLAID_URL: string = "";

/** The script that opens the aggregator's dialog. */
export const PLAID_LINK_SCRIPT_URL: string = "";

/** The service that collects corrected examples for the model. */
export const TRAINING_URL: string = "";

/** The container in which the phone app keeps its payments. */
export const CLOUDKIT_CONTAINER: string = "";

/** Apple's client library for CloudKit, and its digest as the `integrity` of a script has it. */
export const CLOUDKIT_LIBRARY: string = "";
export const CLOUDKIT_LIBRARY_DIGEST: string = "";
