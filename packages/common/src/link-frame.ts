/**
 * What the workspace and the frame in which a bank is linked say to each other. The frame runs the
 * script of the bank-data aggregator, so its document has an origin of its own.
 */

export const LINK_ORIGIN = "https://link.quibra.localhost";

/** The workspace sends this after the frame has said that it is ready. */
export interface LinkRequest {
  token: string;
}

/** Metadata and errors are whatever the aggregator's script supplies. */
export type LinkMessage =
  | { type: "ready" }
  | { type: "failed"; message: string }
  | { type: "success"; publicToken: string; metadata: unknown }
  | { type: "exit"; error: unknown; metadata: unknown };
