/** What a build of the application may set; a build from the public sources sets nothing. */

/** Machines, by host name, on which the application always starts in developer mode. */
export const DEVELOPER_HOSTS: readonly string[] = [];

/** The product's website, without a final "/". Without one, the menu's items for it are disabled. */
export const WEBSITE: string = "";

/** The update feed's base address: https, without a final "/". Without one, nothing is updated. */
export const UPDATE_FEED: string = "";

/** The server that takes invitation mail, over TLS. Without one it is Gmail's. */
export const SMTP_HOST: string = "";
