/** The windows of network activity that the privacy gate records. */

/** Does nothing as long as no gate records any. */
export function initPrivacyGateStore(_db: IDBDatabase): void {}
