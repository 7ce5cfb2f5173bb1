/**
 * The bridge between page and host: every member, written down once.
 *
 * The page's `quib` object, its type and the host's channels are all made from
 * this table, so a new member needs one line here and a handler in the host.
 */

import type {
  AccountSidecar,
  AppVersionInfo,
  AutoImportAck,
  AutoImportMessage,
  ChooseFolderOptions,
  ChosenFolder,
  CloudKitConfig,
  DocFileRemovedMessage,
  DocImportAck,
  DocImportMessage,
  DocumentRoot,
  Failure,
  FamilyChatEnvelope,
  FileReadResult,
  HelperQuery,
  HostStatus,
  ImportFileInfo,
  ImportFolderRoot,
  LogReadResult,
  MenuAction,
  ReferralInvite,
  ReferralMailAccount,
  ReferralSendResult,
  ReferralTestResult,
  ServiceErrorRecord,
  SystemInfo,
  SystemTheme,
  UpdateVersion,
} from "./bridge-records.ts";

/** The page sends a request and the host returns an answer. */
export interface RequestMember<Args extends unknown[] = never, Answer = unknown> {
  kind: "request";
  types?: (...args: Args) => Answer;
}

/** A request that the host hands to the native sync helper as a method and its parameters. */
export interface HelperMember<Args extends unknown[] = never> {
  kind: "helper";
  method: string;
  /** The parameter names of the arguments. If omitted, the first argument is the params object. */
  fields?: string[];
  types?: (...args: Args) => unknown;
}

/** The page sends a message and the host does not answer. */
export interface OneWayMember<Args extends unknown[] = never, Payload = unknown> {
  kind: "oneWay";
  fields: string[];
  types?: (...args: Args) => Payload;
}

/** The page registers a callback, which gets the payload of every such event. */
export interface EventMember<Payload = never> {
  kind: "event";
  /**
   * Names a queue for events that must not be lost. The host holds them until the page has
   * registered its first callback. Events that share a queue keep their order, even across kinds.
   */
  queue?: string;
  /**
   * Marks events that come by the thousand. They wait like queued ones and keep their own order,
   * but the host sends them in batches, and its other messages overtake them.
   */
  isBulk?: true;
  types?: (payload: Payload) => void;
}

/** A constant that is available before the page's first script runs. */
export interface ValueMember<Value = unknown> {
  kind: "value";
  types?: () => Value;
}

export type BridgeMember = RequestMember | HelperMember | OneWayMember | EventMember | ValueMember;

export type BridgeTable = { [name: string]: BridgeMember | BridgeTable };

const request = <Args extends unknown[], Answer>(): RequestMember<Args, Answer> => ({
  kind: "request",
});
const helper = <Args extends unknown[]>(method: string, fields?: string[]): HelperMember<Args> => ({
  kind: "helper",
  method,
  ...(fields && { fields }),
});
const oneWay = <Args extends unknown[], Payload = Record<never, never>>(
  ...fields: string[]
): OneWayMember<Args, Payload> => ({ kind: "oneWay", fields });
const event = <Payload>(queue?: string): EventMember<Payload> => ({ kind: "event", queue });
const bulkEvent = <Payload>(): EventMember<Payload> => ({ kind: "event", isBulk: true });

export const BRIDGE = {
  getAppVersion: request<[], AppVersionInfo>(),
  list: helper<[query?: HelperQuery]>("list"),
  get: helper<[uuid: string]>("get", ["uuid"]),
  upsert: helper<[transaction: unknown]>("upsert", ["transaction"]),
  delete: helper<[uuid: string]>("delete", ["uuid"]),
  stats: helper<[]>("stats"),
  ping: helper<[]>("ping"),
  status: request<[], HostStatus>(),
  onSyncEvent: event<Record<string, unknown>>(),

  rescan: request<[], { files: number }>(),
  onAutoImport: event<AutoImportMessage>("statements"),
  autoImportDone: oneWay<[bookmarkKey: string, success: boolean], AutoImportAck>(
    "bookmarkKey",
    "success",
  ),
  chooseFolder: request<[options?: ChooseFolderOptions], ChosenFolder>(),
  homeDir: request<[], string>(),
  docs: {
    rootsList: request<[], DocumentRoot[]>(),
    rootsSet: request<[roots: DocumentRoot[]], DocumentRoot[]>(),
    rescan: request<[], { rescanned: number }>(),
    onAutoImport: event<DocImportMessage>("documents"),
    onFileRemoved: event<DocFileRemovedMessage>("documents"),
    autoImportDone: oneWay<[absolutePath: string, ok: boolean, error?: string], DocImportAck>(
      "absolutePath",
      "ok",
      "error",
    ),
  },

  getSystemTheme: request<[], SystemTheme>(),
  onThemeChange: event<SystemTheme>(),
  onMenuAction: event<MenuAction>(),
  onMenuImport: event<string[]>(),
  readFile: request<[path: string], FileReadResult>(),
  readLogs: request<[options?: { maxLines?: number }], LogReadResult>(),

  // The check at launch often ends before the page has started.
  onUpdateAvailable: event<UpdateVersion>("updates"),
  onUpdateDownloaded: event<UpdateVersion>("updates"),
  onUpdateNotAvailable: event<UpdateVersion>("updates"),
  onUpdateDownloadProgress: event<{ percent: number }>(),
  onUpdateError: event<{ message: string }>("updates"),
  installUpdate: oneWay<[]>(),
  checkForUpdates: oneWay<[]>(),
  setSetting: oneWay<[key: string, value: unknown], { key: string; value: unknown }>(
    "key",
    "value",
  ),
  systemInfo: request<[], SystemInfo>(),
  openExternal: request<[url: string], void>(),

  bankConnect: {
    getUserId: request<[], string>(),
    getAccounts: request<[], unknown[]>(),
    saveAccounts: request<[accounts: unknown[]], void>(),
  },
  sessions: {
    list: helper<[]>("sessions.list"),
    get: helper<[uuid: string]>("sessions.get", ["uuid"]),
    upsert: helper<[session: unknown]>("sessions.upsert", ["session"]),
    delete: helper<[uuid: string]>("sessions.delete", ["uuid"]),
  },
  appVersion: { kind: "value" } as ValueMember<string>,
  getServiceErrors: request<[], Record<string, ServiceErrorRecord>>(),
  cloudKitSync: {
    getConfig: request<[], CloudKitConfig>(),
    setConfig: request<[config: CloudKitConfig], void>(),
  },

  folders: {
    list: request<[], ImportFolderRoot[]>(),
    files: request<[folder: string], ImportFileInfo[] | Failure>(),
    metaRead: request<[folder: string], AccountSidecar | null>(),
    metaWrite: request<[folder: string, meta: AccountSidecar], { ok: true } | Failure>(),
    importFile: request<[path: string], FileReadResult>(),
    create: request<[root: string, name: string], { ok: true; path: string } | Failure>(),
    reveal: request<[path: string], { ok: true } | Failure>(),
  },
  referralMail: {
    getAccount: request<[], ReferralMailAccount | null>(),
    saveAccount: request<
      [account: { email: string; appPassword?: string; senderName?: string }],
      { ok: true }
    >(),
    removeAccount: request<[], { ok: true }>(),
    test: request<[], ReferralTestResult>(),
    send: request<[invite: ReferralInvite], ReferralSendResult>(),
  },
  onboarding: {
    get: request<[], { answer: string } | null>(),
    save: request<[answer: string], void>(),
  },
  backupExists: request<[], boolean>(),
  backupRead: request<[], unknown>(),
  backupWrite: request<[backup: unknown], void>(),
  backupDelete: request<[], void>(),
  familyChatPush: request<[envelope: FamilyChatEnvelope], boolean>(),
  onFamilyChatPeer: bulkEvent<FamilyChatEnvelope>(),
} satisfies BridgeTable;

/** The message kind that all members of the native sync helper share. */
export const HELPER_KIND = "helper";

type PageSide<M> = M extends { kind: "request"; types?: (...args: infer A) => infer R }
  ? (...args: A) => Promise<R>
  : M extends { kind: "helper"; types?: (...args: infer A) => unknown }
    ? (...args: A) => Promise<unknown>
    : M extends { kind: "oneWay"; types?: (...args: infer A) => unknown }
      ? (...args: A) => void
      : M extends { kind: "event"; types?: (payload: infer P) => void }
        ? (callback: (payload: P) => void) => void
        : M extends { kind: "value"; types?: () => infer V }
          ? V
          : { [K in keyof M]: PageSide<M[K]> };

/** The whole bridge object, as the host publishes it. */
export type QuibBridge = PageSide<typeof BRIDGE>;

/** The bridge as page code sees it. Every member is optional, because an older host may lack it. */
export type Quib = {
  [K in keyof QuibBridge]?: QuibBridge[K] extends (...args: never) => unknown
    ? QuibBridge[K]
    : Partial<QuibBridge[K]>;
};

type Members<T, Prefix extends string = ""> = {
  [K in keyof T & string]: T[K] extends { kind: string }
    ? { path: `${Prefix}${K}`; member: T[K] }
    : Members<T[K], `${Prefix}${K}.`>;
}[keyof T & string];

type MemberOf<Kind extends string> = Extract<Members<typeof BRIDGE>, { member: { kind: Kind } }>;

/** Requests by message kind ("docs.rootsList"), as the host's handlers see them. */
export type Requests = {
  [M in MemberOf<"request"> as M["path"]]: M["member"] extends RequestMember<infer A, infer R>
    ? (...args: A) => R | Promise<R>
    : never;
};

/** One-way messages by kind, with their payload. */
export type OneWays = {
  [M in MemberOf<"oneWay"> as M["path"]]: M["member"] extends OneWayMember<infer _A, infer P>
    ? P
    : never;
};

/** Host-to-page events by kind, with their payload. */
export type Events = {
  [M in MemberOf<"event"> as M["path"]]: M["member"] extends EventMember<infer P> ? P : never;
};

/** Yields every member with its path, which is its message kind, in the table's order. */
export function* bridgeMembers(
  table: BridgeTable = BRIDGE,
  prefix = "",
): Generator<{ path: string; member: BridgeMember }> {
  for (const [name, entry] of Object.entries(table)) {
    if (isMember(entry)) yield { path: prefix + name, member: entry };
    else yield* bridgeMembers(entry, `${prefix}${name}.`);
  }
}

export function isMember(entry: BridgeMember | BridgeTable): entry is BridgeMember {
  return typeof entry.kind === "string";
}
