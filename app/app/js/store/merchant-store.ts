/** The merchant table's copy in the database. */

/** Does nothing as long as there is no merchant table to seed from. */
export async function seedMerchantsIfEmpty(_db: IDBDatabase): Promise<void> {}
