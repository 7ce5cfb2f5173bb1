/** The records that cross the bridge between host and page. */

export interface AppVersionInfo {
  full: string;
  marketing: string;
  build: string | null;
}

export interface HostStatus {
  syncAvailable: boolean;
  syncConnected: boolean;
  syncPid: number | null;
  /** The developer API's port, or null while the API does not run. */
  debugPort: number | null;
}

export interface SystemInfo {
  totalMemGb: number;
  cpuCount: number;
  platform: string;
}

export type SystemTheme = "dark" | "light";

export interface Failure {
  error: string;
}

export type FileReadResult = { name: string; content: string } | Failure;

export type LogReadResult = { lines: string[]; path: string; total?: number } | Failure;

export interface ChooseFolderOptions {
  title?: string;
  defaultPath?: string;
}

export type ChosenFolder = { path: string } | { canceled: true };

export interface ServiceErrorRecord {
  message: string;
  stack: string | null;
  timestamp: string;
  attempts: number;
}

export interface CloudKitConfig {
  apiToken: string | null;
  environment: string;
}

/** A request that the host passes on to the native sync helper. */
export interface HelperCall {
  method: string;
  params: unknown;
}

export interface HelperQuery {
  from?: string;
  to?: string;
  search?: string;
  category?: string;
  account?: string;
  limit?: number;
  offset?: number;
}

/** A statement file found in a watched folder. */
export interface AutoImportMessage {
  csvText: string;
  accountName: string;
  fileName: string;
  relativePath: string;
  bookmarkKey: string;
}

export interface AutoImportAck {
  bookmarkKey: string;
  success: boolean;
}

/** A watched folder of notes. */
export interface DocumentRoot {
  id: string;
  label: string;
  path: string;
  glob: string | null;
  enabled: boolean;
  recursive: boolean;
  isDefault: boolean;
}

/** A note file found in a watched folder. */
export interface DocImportMessage {
  absolutePath: string;
  relativePath: string;
  rootId: string;
  rootLabel: string;
  fileText: string;
  mtime: number;
  size: number;
  sha256: string;
}

export interface DocImportAck {
  absolutePath: string;
  ok: boolean;
  error?: string;
}

export interface DocFileRemovedMessage {
  absolutePath: string;
  rootId: string;
}

/** The metadata that a statement folder stores about the account its files belong to. */
export interface AccountSidecar {
  accountName: string;
  owner?: string;
  accountType?: string;
}

export interface ImportSubfolder {
  name: string;
  path: string;
  fileCount: number;
  meta: AccountSidecar | null;
}

export interface ImportFolderRoot {
  id: string;
  label: string;
  path: string;
  children: ImportSubfolder[];
}

export interface ImportFileInfo {
  name: string;
  path: string;
  size: number;
  modified: number;
}

export interface ReferralMailAccount {
  email: string;
  senderName: string;
}

export interface ReferralInvite {
  recipients: string[];
  message?: string;
  referralLink: string;
}

export type ReferralTestResult = { ok: true } | { ok: false; error: string };

export type ReferralSendResult =
  | { ok: true; sent: number; errors: { to: string; error: string }[] }
  | { ok: false; error: string };

/** One record of the household's exchange files, in either direction. */
export interface FamilyChatEnvelope {
  kind: "member" | "thread" | "message";
  payload: unknown;
}

export type MenuAction =
  | "checkForUpdates"
  | "settings"
  | "export"
  | "undo"
  | "redo"
  | "find"
  | "toggleSidebar"
  | "toggleCharts"
  | "commandPalette"
  | "openBills"
  | "viewLogs"
  | "openHelp";

export interface UpdateVersion {
  version: string;
}
