/**
 * The settings, the log viewer and the help centre, as the rest of the workspace opens them. Each is
 * absent until `main.ts` has put it here, and what would open an absent one stays hidden.
 */

export interface CommandAction {
  id: string;
  label: string;
  icon: string;
  group: string;
  /** Key glyphs, one for each key cap. They are only shown. */
  shortcut?: string;
  danger?: boolean;
  action(): unknown;
}

/** A screen that lies over the page. */
export interface OverlayService {
  open(part?: string): void;
  close(): void;
  isOpen(): boolean;
}

export interface HelpService {
  open(entryId?: string): void;
  getCommandActions(): CommandAction[];
}

export const services: {
  settings?: OverlayService;
  logViewer?: OverlayService;
  help?: HelpService;
} = {};
