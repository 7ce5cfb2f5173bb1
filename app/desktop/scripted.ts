/**
 * A desktop without a screen, for tests of the host: it notes what the host
 * asks of it, and lets the test play the user, the system and the page.
 */

import { homedir } from "node:os";
import { join } from "node:path";
import { createSignal } from "./events.ts";
import type {
  ChooseFolderOptions,
  ConsoleMessage,
  Desktop,
  DesktopWindow,
  LoadFailure,
  Menu,
  MessageOptions,
  OpenFilesOptions,
  PagePort,
  Rect,
  WindowOptions,
} from "./types.ts";

export interface ScriptedDesktop extends Desktop {
  /** Every window that the host has opened, and the latest of them. */
  readonly windows: ScriptedWindow[];
  readonly window: ScriptedWindow;
  readonly menus: Menu[];
  readonly messages: MessageOptions[];
  /** What the file and folder dialogs were opened with. */
  readonly dialogs: (OpenFilesOptions | ChooseFolderOptions)[];
  readonly openedAddresses: string[];
  readonly shownItems: string[];
  readonly notices: string[];
  readonly dockIcon: string | undefined;

  /** What the user chooses in the dialogs from now on; nothing cancels them. */
  chooseInDialogs(...paths: string[]): void;
  /** Presses the menu's item of that label. */
  pressMenuItem(label: string): void;
  /** The user quits by the menu or the system. */
  quit(): void;
  setDark(dark: boolean): void;
  /** The user starts the application once more while this one runs. */
  startAgain(): void;
}

export interface ScriptedWindow extends DesktopWindow {
  readonly options: WindowOptions;
  readonly timesShown: number;
  /** Loads the site's page, anew if it is there already. The test is the page from then on. */
  loadPage(): ScriptedPage;
  /** What `evaluate` answers from now on. */
  answerEvaluate(answer: (expression: string) => unknown): void;
  setBounds(bounds: Rect): void;
  setMinimized(minimized: boolean): void;
  writeToConsole(message: ConsoleMessage): void;
  failToLoad(failure: LoadFailure): void;
}

/** Both sides speak JSON. */
export interface ScriptedPage {
  send(message: unknown): void;
  /** All that the host has sent to this page. */
  readonly received: unknown[];
  onMessage(listener: (message: unknown) => void): void;
}

export interface ScriptedDesktopOptions
  extends Partial<Pick<Desktop, "platform" | "packaged" | "version" | "folder" | "paths">> {
  /** The application runs already, so this start is a later one. */
  alreadyRuns?: boolean;
}

export function createScriptedDesktop(options: ScriptedDesktopOptions = {}): ScriptedDesktop {
  const { alreadyRuns = false, ...given } = options;
  const appearance = createSignal();
  const quitting = createSignal();
  const windows: ScriptedWindow[] = [];
  const messages: MessageOptions[] = [];
  const dialogs: (OpenFilesOptions | ChooseFolderOptions)[] = [];
  const openedAddresses: string[] = [];
  const shownItems: string[] = [];
  const notices: string[] = [];
  let menus: Menu[] = [];
  let dockIcon: string | undefined;
  let dark = false;
  let choice: string[] = [];
  let onLaterStart: (() => void) | undefined;

  return {
    platform: "linux",
    packaged: false,
    version: "1.2.3",
    folder: "/opt/quibra",
    paths: { userData: join(homedir(), "data"), home: homedir() },
    ...given,

    windows,
    get window() {
      const window = windows.at(-1);
      if (!window) throw new Error("The host has opened no window");
      return window;
    },
    get menus() {
      return menus;
    },
    messages,
    dialogs,
    openedAddresses,
    shownItems,
    notices,
    get dockIcon() {
      return dockIcon;
    },

    async claimInstance(listener) {
      if (!alreadyRuns) onLaterStart = listener;
      return !alreadyRuns;
    },
    releaseInstance() {
      onLaterStart = undefined;
    },
    createWindow(windowOptions) {
      const window = createScriptedWindow(windowOptions);
      windows.push(window);
      return window;
    },
    isDark: () => dark,
    onAppearance: appearance.on,
    setMenu(next) {
      menus = next;
    },
    onQuit: quitting.on,
    async openFiles(asked) {
      dialogs.push(asked);
      return choice;
    },
    async chooseFolder(asked) {
      dialogs.push(asked);
      return choice[0];
    },
    async showMessage(message) {
      messages.push(message);
    },
    notify: (_title, text) => void notices.push(text),
    openExternal: (url) => void openedAddresses.push(url),
    setDockIcon(icon) {
      dockIcon = icon;
    },
    showItemInFolder: (path) => void shownItems.push(path),

    chooseInDialogs(...paths) {
      choice = paths;
    },
    pressMenuItem(label) {
      const items = menus.flatMap((menu) => menu.items);
      const item = items.find((each) => "label" in each && each.label === label);
      if (!item || !("click" in item)) throw new Error(`The menu has no "${label}"`);
      if (!item.disabled) item.click();
    },
    quit() {
      quitting.emit();
      void windows.at(-1)?.close();
    },
    setDark(next) {
      dark = next;
      appearance.emit();
    },
    startAgain() {
      if (!onLaterStart) throw new Error("No instance runs that a later start could call");
      onLaterStart();
    },
  };
}

function createScriptedWindow(options: WindowOptions): ScriptedWindow {
  const documents = createSignal<PagePort>();
  const consoleMessages = createSignal<ConsoleMessage>();
  const loadFailures = createSignal<LoadFailure>();
  const boundsChanges = createSignal();
  const closing = createSignal();
  const { x = 0, y = 0, width, height } = options;
  let bounds: Rect = { x, y, width, height };
  let minimized = false;
  let destroyed = false;
  let timesShown = 0;
  let current: ScriptedPage | undefined;
  let evaluate: (expression: string) => unknown = () => undefined;

  return {
    options,
    opened: Promise.resolve(),
    get timesShown() {
      return timesShown;
    },

    getBounds: () => bounds,
    isMinimized: () => minimized,
    isDestroyed: () => destroyed,
    show() {
      timesShown += 1;
      minimized = false;
    },
    async close() {
      if (destroyed) return;
      closing.emit();
      destroyed = true;
      current = undefined;
    },
    evaluate: async (expression) => evaluate(expression),
    onDocument: documents.on,
    onConsole: consoleMessages.on,
    onLoadFailed: loadFailures.on,
    onBoundsChanged: boundsChanges.on,
    onClose: closing.on,

    loadPage() {
      const received: unknown[] = [];
      const hostListeners = createSignal<string>();
      const messages = createSignal<unknown>();
      messages.on((message) => received.push(message));
      const page: ScriptedPage = {
        received,
        onMessage: messages.on,
        send(message) {
          if (current === page) hostListeners.emit(JSON.stringify(message));
        },
      };
      current = page;
      documents.emit({
        async post(text) {
          if (current === page) messages.emit(JSON.parse(text));
        },
        onText: hostListeners.on,
      });
      return page;
    },
    answerEvaluate(answer) {
      evaluate = answer;
    },
    setBounds(next) {
      bounds = next;
      boundsChanges.emit();
    },
    setMinimized(next) {
      minimized = next;
      boundsChanges.emit();
    },
    writeToConsole: consoleMessages.emit,
    failToLoad: loadFailures.emit,
  };
}
