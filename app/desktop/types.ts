/**
 * What the host needs of a desktop platform. The host knows nothing else of
 * windows, so another platform, or a scripted one in a test, can stand in.
 */

export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** What the window shows at an address of its site. */
export interface PageAnswer {
  status: number;
  headers: Record<string, string>;
  body: Uint8Array;
}

export interface WindowOptions {
  title: string;
  width: number;
  height: number;
  /** Without a position the platform places the window; one that meets no screen is dropped. */
  x?: number;
  y?: number;
  minWidth: number;
  minHeight: number;
  /** A PNG picture. */
  icon: string;
  /** Shown until the page paints, by the system's appearance. */
  background: { light: string; dark: string };
  /** The one site that the window ever shows. Links that lead elsewhere go to the system browser. */
  origin: string;
  /** The entry page's path on that site. */
  entry: string;
  answer(path: string): Promise<PageAnswer>;
  /**
   * A function expression, run with the page's port before the page's own scripts,
   * in documents of `origin` in the window's top frame only.
   */
  script: string;
  devTools: boolean;
  /** Allows the browser's own context menu everywhere, not only in text fields and on selected text. */
  developerMode: boolean;
}

/** The line to one loaded document. When the document goes, so does the line: what is sent then is dropped. */
export interface PagePort {
  post(text: string): void;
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
  /** The outer bounds in screen pixels, as last seen. */
  getBounds(): Rect;
  isMinimized(): boolean;
  isDestroyed(): boolean;
  /** Brings the window to the front, also when it was minimised. */
  show(): void;
  /** Closes the window; resolves once it is gone. */
  close(): Promise<void>;
  /**
   * Runs a script in the page and gives its value, awaited, or fails with its message.
   * With `userGesture` the script may do what a page may do only after the user's press.
   */
  evaluate(script: string, options?: { userGesture?: boolean }): Promise<unknown>;

  /** Called for each document that the window loads, with its port. */
  onDocument(listener: (port: PagePort) => void): void;
  onConsole(listener: (message: ConsoleMessage) => void): void;
  onLoadFailed(listener: (failure: LoadFailure) => void): void;
  onBoundsChanged(listener: () => void): void;
  /** Called when the window goes, while its last bounds can still be read. */
  onClose(listener: () => void): void;
}

export interface FileFilter {
  name: string;
  /** Without the dot; none accepts every file. */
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
 * What an item does without the host's help, with the platform's own label and key.
 * A platform leaves out the roles that it can't supply.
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
   * The key pressed with Command on macOS, else with Control, as in "N"; "Shift+Z"
   * where Shift is held too. A function key is pressed alone.
   */
  shortcut?: string;
  /** It is shown, but can't be chosen. */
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
  /** Where the host's own files lie. */
  readonly folder: string;
  readonly paths: { userData: string; home: string };

  /**
   * True for the first running instance; later ones get false and should exit.
   * Each of them calls the first one's listener, which shows its window.
   * Creates the data folder, and throws a `DataFolderError` if it cannot be written to.
   */
  claimInstance(onLaterStart: () => void): Promise<boolean>;
  /** Lets the next start be the first one again. An application that is quitting must not be asked to show itself. */
  releaseInstance(): void;

  createWindow(options: WindowOptions): DesktopWindow;

  /** Whether the system uses dark colours. */
  isDark(): boolean;
  onAppearance(listener: () => void): void;

  setMenu(menus: Menu[]): void;
  /** Called when the user quits by the menu; the window closes by itself. */
  onQuit(listener: () => void): void;
  /** The chosen paths; empty when the user cancels. */
  openFiles(options: OpenFilesOptions): Promise<string[]>;
  chooseFolder(options: ChooseFolderOptions): Promise<string | undefined>;
  /** A modal warning with one button; resolves when it was pressed. */
  showMessage(options: MessageOptions): Promise<void>;

  /** Tells the user something through the system's notifications, where it has them. */
  notify(title: string, text: string): void;
  /** Opens a web or mail address with the system's own program for it; others are dropped. */
  openExternal(url: string): void;
  /** macOS only; a window made of the browser shows the browser's own icon there. */
  setDockIcon(icon: string): void;
  /** Shows a file or folder, selected, in the system's file manager. */
  showItemInFolder(path: string): void;
}
