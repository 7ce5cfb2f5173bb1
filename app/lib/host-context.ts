/** What a service needs of the host to talk with the page. */

import type { Channels, SendEvent } from "../channels.ts";
import type { Desktop } from "../desktop/types.ts";
import type { MainWindow } from "./main-window.ts";

export interface HostContext {
  desktop: Desktop;
  channels: Channels;
  /** The current window; undefined before the first one and after it has closed. */
  getMainWindow(): MainWindow | undefined;
  /** Sends an event to the window of that moment; without one it is dropped. */
  sendToRenderer: SendEvent;
}
