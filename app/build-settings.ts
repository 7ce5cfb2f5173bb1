/** What a build of the application may set; a build from the public sources sets nothing. */

/** Machines, by host name, on which the application always starts in developer mode. */
export const DEVELOPER_HOSTS: readonly string[] = [];
