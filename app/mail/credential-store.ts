/** The system's own store for passwords: the Keychain, the Credential Manager, the Secret Service. */

/** One password in it. Every call rejects where there is no store, or it stays locked. */
export interface Credential {
  get(): Promise<string | null>;
  set(password: string): Promise<void>;
  delete(): Promise<unknown>;
}

export function credentialFor(name: string): Credential {
  async function entry() {
    // The library is machine code, which a release may not hold for this machine.
    const { AsyncEntry } = await import("@napi-rs/keyring");
    // It would else fall back to the kernel's keyring, which a restart of the machine empties.
    return new AsyncEntry("Quibra", name, { linux: { store: "secret-service" } });
  }
  return {
    get: async () => (await entry()).getPassword(),
    set: async (password) => (await entry()).setPassword(password),
    delete: async () => (await entry()).deleteCredential(),
  };
}
