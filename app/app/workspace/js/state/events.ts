/** Tells the regions of the screen what has changed. Only `screen/index.ts` subscribes them. */

import { createEmitter } from "#js/lib/emitter.ts";

export const events = createEmitter<{
  /** The rows were read from the store, or are found to be none. */
  loaded: [];
  /** A filter pass has replaced the shown rows. */
  filtered: [];
  /** The table has to be drawn anew although its rows are the same: another page or density. */
  table: [];
  /** The same for another page, which is shown from its top. */
  page: [];
  /** A column was shown, hidden or resized. */
  columns: [];
  /** The selected rows changed. The id is given if only that row was selected or deselected. */
  selection: [id?: number];
  /** It was found anew which payments recur. */
  recurring: [];
  /** Subscriptions whose price has changed were looked for anew. */
  prices: [];
  /** A field was edited in a row's details, which stay open. */
  edited: [id: number, field: string];
  /** The undo or redo history changed. */
  history: [];
  /** The list of notices changed, or was seen. */
  notices: [];
  /** The filters that the condition bar shows were changed without a pass. */
  conditions: [];
  /** Another layout is in use: the mobile one, or the desktop's. */
  layout: [];
  /** The date panel shows another year, or one end of a range has been chosen. */
  dates: [];
  /** The category tree has to be drawn anew although its rows are the same. */
  categories: [];
  /** The same for the tag cloud. */
  tags: [];
  /** The choice in the bulk category popup changed. */
  bulk: [];
  /** The pivot panel has to be drawn anew: another dimension or fold. */
  pivot: [];
  /** The charts strip was shown or hidden. */
  charts: [];
  /** Another slice of the ring chart was chosen. */
  slice: [];
  /** The sidebar was expanded or collapsed. */
  sidebar: [];
}>("workspace");
