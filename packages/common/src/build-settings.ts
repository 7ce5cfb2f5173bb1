/** Settings that a release can fill in. The public sources leave all of them empty. */

/** Machines, by host name, on which the application always starts in developer mode. */
export const DEVELOPER_HOSTS: readonly string[] = [];

/** The product's website, without a final "/". Without one, nothing links to it. */
export const WEBSITE: string = "";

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
