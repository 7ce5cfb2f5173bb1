/** What the window's own script in the page and the host tell each other. */

export interface FrameOptions {
  /** The function that reaches the host. */
  binding: string;
  /** The name under which the host finds the script's `FrameCalls`. */
  receiver: string;
  isMac: boolean;
  developerMode: boolean;
  /** The window's icon, as a data address. */
  icon: string;
  /** The window's ground, by the system's appearance. */
  background: { light: string; dark: string };
}

export type FrameMessage =
  /** The document has begun, and the host may call. */
  | { type: "ready" }
  | { type: "appearance"; dark: boolean }
  | { type: "link"; url: string }
  | { type: "command"; id: number };

/** What the host calls in the current document. */
export interface FrameCalls {
  setMenus(menus: MenuView[]): void;
  /** Resolves when the user has dismissed the message. */
  showMessage(message: MessageView): Promise<void>;
  /** Resolves to the chosen `File`s, none when the user cancels. */
  chooseFiles(accept: string, multiple: boolean): Promise<unknown[]>;
  /** Shows a folder, and resolves to what the user does there. */
  askFolder(folder: FolderView): Promise<FolderStep>;
}

export interface MenuView {
  label: string;
  /** Null is a separator. */
  lines: (CommandView | null)[];
}

export interface CommandView {
  id: number;
  label: string;
  shortcut?: string;
  disabled?: boolean;
}

export interface MessageView {
  title: string;
  message: string;
  detail: string;
  button: string;
}

export interface FolderView {
  title: string;
  path: string;
  /** The names of the folders in it, and ".." for the one that it lies in. */
  folders: string[];
}

export type FolderStep =
  | { type: "open"; name: string }
  | { type: "create"; name: string }
  | { type: "choose" }
  | { type: "cancel" };
