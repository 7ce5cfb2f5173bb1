/** A command of the palette. */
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
