/** Each file of page tests begins with empty storage: the one before it has run in the same browser. */

localStorage.clear();
const databases = await indexedDB.databases();
await Promise.all(
  databases.map(({ name = "" }) => {
    const request = indexedDB.deleteDatabase(name);
    return new Promise<void>((resolve, reject) => {
      request.onsuccess = () => resolve();
      request.onerror = () => reject(request.error);
    });
  }),
);

export {};
