/** The JSON messages that the page and the host exchange over the bridge. */

/** What the page sends. */
export type PageMessage =
  | { type: "request"; id: number; kind: string; args: unknown[] }
  | { type: "oneWay"; kind: string; payload: unknown }
  /** The page has registered its first callback for this kind of event. */
  | { type: "listening"; kind: string };

/** What the host sends. Bulk events come in batches, each an array of `HostEvent`. */
export type HostMessage =
  | { type: "answer"; id: number; value?: unknown }
  | { type: "failure"; id: number; message: string }
  | HostEvent;

export interface HostEvent {
  type: "event";
  kind: string;
  payload: unknown;
}
