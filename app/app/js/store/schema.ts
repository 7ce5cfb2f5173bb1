/**
 * Describes the main database's stores. Migrations create them and the health check verifies them.
 */

export interface IndexSchema {
  name: string;
  keyPath: string | string[];
  multiEntry?: boolean;
}

export interface StoreSchema {
  name: string;
  keyPath: string;
  autoIncrement?: boolean;
  indexes?: IndexSchema[];
  /** The schema version that introduced the store. */
  since: number;
}

/** Holds the migration history. Every upgrade writes to it, so it is created before any step. */
export const SCHEMA_META: StoreSchema = { name: "schema_meta", keyPath: "key", since: 0 };

export const SCHEMA: readonly StoreSchema[] = [
  {
    name: "transactions",
    keyPath: "id",
    autoIncrement: true,
    indexes: [
      ...on("date", "account", "cat", "type"),
      { name: "dedup", keyPath: ["date", "amount", "raw"] },
    ],
    since: 1,
  },
  { name: "accounts", keyPath: "name", since: 1 },
  { name: "overrides", keyPath: "txId", indexes: on("updatedAt"), since: 1 },
  { name: "undo_stack", keyPath: "id", autoIncrement: true, since: 2 },
  { name: "redo_stack", keyPath: "id", autoIncrement: true, since: 2 },
  { name: "rules", keyPath: "id", autoIncrement: true, since: 3 },
  {
    name: "import_history",
    keyPath: "id",
    autoIncrement: true,
    indexes: on("importedAt", "account"),
    since: 4,
  },
  SCHEMA_META,
  {
    name: "merchants",
    keyPath: "id",
    autoIncrement: true,
    indexes: on("name", "cat"),
    since: 6,
  },
  { name: "logs", keyPath: "id", autoIncrement: true, indexes: on("ts", "level"), since: 7 },
  { name: "expense_sessions", keyPath: "id", indexes: on("updatedAt", "status"), since: 8 },
  { name: "session_steps", keyPath: "id", indexes: on("sessionId", "parentStepId"), since: 8 },
  {
    name: "privacy_windows",
    keyPath: "window_id",
    indexes: on("started_at", "trigger_action"),
    since: 9,
  },
  { name: "user_aliases", keyPath: "key", indexes: on("kind", "createdAt"), since: 10 },
  {
    name: "change_log",
    keyPath: "seq",
    autoIncrement: true,
    indexes: on("recordId", "timestamp"),
    since: 11,
  },
  {
    name: "dovets",
    keyPath: "id",
    indexes: on("code", "legacyId", "status", "assignee", "updatedAt", "deletedAt"),
    since: 12,
  },
  {
    name: "documents",
    keyPath: "id",
    indexes: [
      ...on("code", "format"),
      { name: "intent", keyPath: "intent", multiEntry: true },
      ...on("updatedAt", "deletedAt"),
    ],
    since: 12,
  },
];

export const EXPECTED_STORES: readonly string[] = SCHEMA.map(({ name }) => name);

/** The index names of each store that has indexes. */
export const EXPECTED_INDEXES: Readonly<Record<string, readonly string[]>> = Object.fromEntries(
  SCHEMA.flatMap(({ name, indexes }) =>
    indexes ? [[name, indexes.map((index) => index.name)]] : [],
  ),
);

/** Returns one index for each field, named after that field. */
function on(...fields: string[]): IndexSchema[] {
  return fields.map((field) => ({ name: field, keyPath: field }));
}
