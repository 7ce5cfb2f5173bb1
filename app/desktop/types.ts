/**
 * The interface between the host and a desktop platform. The host uses windows only through these
 * types, so a test can replace the platform with a scripted one.
 */

export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The response to one of the window's requests for a file of the page. */
export interface PageAnswer {
  status: number;
  headers: Record<string, string>;
  body: Uint8Array;
}

/** The root document of `origin`. All other addresses of that origin are missing. */
export interface FramedPage {
  origin: string;
  answer: PageAnswer;
}

export interface WindowOptions {
  title: string;
  width: number;
  height: number;
  /** The platform places the window if the position is missing or lies on no screen. */
  x?: number;
  y?: number;
  minWidth: number;
  minHeight: number;
  /** The path of a PNG file. */
  icon: string;
  /** The colour shown until the page paints, for each appearance of the system. */
  background: { light: string; dark: string };
  /** The only origin that the window loads. Links to any other open in the system's browser. */
  origin: string;
  /** The path of the entry page within `origin`. */
  entry: string;
  answer(path: string): Promise<PageAnswer>;
  /** The only document of another origin that a frame of the page gets from the host. */
  framedPage?: FramedPage;
  /**
   * The source of a function that is called with the page's port before the page's own scripts
   * run. It runs only in the top frame, and only in documents of `origin`.
   */
  script: string;
  devTools: boolean;
  /** Allows the browser's own context menu everywhere, not only in text fields and on selected text. */
  developerMode: boolean;
}

/** The connection to one loaded document. Messages sent after it has unloaded are dropped. */
export interface PagePort {
  /** Resolves when the document has handled the text or has gone. It never rejects. */
  post(text: string): Promise<void>;
  onText(listener: (text: string) => void): void;
}

export type ConsoleSeverity = "debug" | "log" | "info" | "warning" | "error";

export interface ConsoleMessage {
  severity: ConsoleSeverity;
  text: string;
  source: string;
  line: number;
}

export interface LoadFailure {
  code: number;
  description: string;
}

export interface DesktopWindow {
  /** Rejects when the window can't be opened, and with an `AbortError` when it is closed first. */
  readonly opened: Promise<unknown>;
  /** Returns the last known outer bounds, in screen pixels. */
  getBounds(): Rect;
  isMinimized(): boolean;
  isDestroyed(): boolean;
  /** Brings the window to the front, also when it was minimised. */
  show(): void;
  /** Closes the window; resolves once it is gone. */
  close(): Promise<void>;
  /**
   * Runs a script in the page and resolves with its awaited value, or rejects with its error
   * message. With `userGesture`, the script may call APIs that require a click or a key press.
   */
  evaluate(script: string, options?: { userGesture?: boolean }): Promise<unknown>;

  /** Calls the listener with the port of each document that the window loads. */
  onDocument(listener: (port: PagePort) => void): void;
  onConsole(listener: (message: ConsoleMessage) => void): void;
  onLoadFailed(listener: (failure: LoadFailure) => void): void;
  onBoundsChanged(listener: () => void): void;
  /** Calls the listener when the window closes. `getBounds` still works at that point. */
  onClose(listener: () => void): void;
}

export interface FileFilter {
  name: string;
  /** Extensions have no leading dot. An empty list accepts every file. */
  extensions: string[];
}

export interface OpenFilesOptions {
  filters: FileFilter[];
  multiple: boolean;
}

export interface ChooseFolderOptions {
  title: string;
  defaultPath?: string;
}

export interface MessageOptions {
  title: string;
  message: string;
  detail: string;
  button: string;
}

/**
 * A standard menu item, for which the platform supplies the label, the shortcut and the action.
 * A platform omits the roles that it does not support.
 */
export type MenuRole =
  | "about"
  | "services"
  | "hide"
  | "hideOthers"
  | "showAll"
  | "quit"
  | "close"
  | "minimize"
  | "zoom"
  | "cut"
  | "copy"
  | "paste"
  | "selectAll"
  | "toggleDevTools"
  | "resetZoom"
  | "zoomIn"
  | "zoomOut"
  | "toggleFullScreen";

export interface Command {
  label: string;
  /**
   * A key such as "N" or "Shift+Z". It is pressed with Command on macOS and with Control
   * elsewhere, except that a function key is pressed alone.
   */
  shortcut?: string;
  /** A disabled item is shown but cannot be chosen. */
  disabled?: boolean;
  click(): void;
}

export type MenuItem = { type: "separator" } | { role: MenuRole } | Command;

export interface Menu {
  label: string;
  items: MenuItem[];
}

export interface Desktop {
  readonly platform: NodeJS.Platform;
  /** False while the application runs from a source checkout. */
  readonly packaged: boolean;
  readonly version: string;
  /** The folder that holds the host's program files. */
  readonly folder: string;
  readonly paths: { userData: string; home: string };

  /**
   * Resolves with true in the first running instance. A later instance gets false and should exit,
   * and the first one's `onLaterStart` is called so that it can show its window.
   * Creates the data folder, and throws a `DataFolderError` if it cannot be written to.
   */
  claimInstance(onLaterStart: () => void): Promise<boolean>;
  /** Call this when quitting begins, so that a new start does not defer to this instance. */
  releaseInstance(): void;

  createWindow(options: WindowOptions): DesktopWindow;

  /** Whether the system uses dark colours. */
  isDark(): boolean;
  onAppearance(listener: () => void): void;

  setMenu(menus: Menu[]): void;
  /** Calls the listener when the user quits from the menu. The platform closes the window. */
  onQuit(listener: () => void): void;
  /** Resolves with the chosen paths, or with an empty list if the user cancels. */
  openFiles(options: OpenFilesOptions): Promise<string[]>;
  chooseFolder(options: ChooseFolderOptions): Promise<string | undefined>;
  /** Shows a modal warning with one button, and resolves when the button is pressed. */
  showMessage(options: MessageOptions): Promise<void>;

  /** Shows a system notification, if the system supports them. */
  notify(title: string, text: string): void;
  /** Opens a web or mail address in the system's default program. Other URLs are ignored. */
  openExternal(url: string): void;
  /** Applies only to macOS. A window that runs in a browser keeps the browser's Dock icon. */
  setDockIcon(icon: string): void;
  /** Shows a file or folder, selected, in the system's file manager. */
  showItemInFolder(path: string): void;
}
