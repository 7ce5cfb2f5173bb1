/** What the host offers to the modules that answer the page. */

import type { Desktop } from "../desktop/types.ts";
import type { Logger } from "../logger.ts";
import type { MainSettings } from "../main-settings.ts";
import type { MainWindow } from "../main-window.ts";

export interface HostServices {
  log: Logger;
  desktop: Desktop;
  getUserId(): string;
  loadMainSettings(): MainSettings;
  saveMainSettings(settings: MainSettings): void;
  /** The developer API's port; undefined outside developer mode. */
  debugPort: number | undefined;
  getMainWindow(): MainWindow | undefined;
}
