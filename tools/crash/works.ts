/** What the two sides of `npm run crash` agree on. */

export const WORKS = ["import", "restore", "rename", "edit", "answer", "family"] as const;

export type Work = (typeof WORKS)[number];

/** What the page can be asked. */
export interface CrashPage {
  /** Stores what is there before each round. Without a relay, there are no chats and messages. */
  fill(rows: number, relayUrl?: string): Promise<void>;
  /**
   * Does the work, with so many rows in the statement or the backup, pieces in the answer, or
   * family records. What is done already is not done again.
   */
  perform(work: Work, size: number): Promise<void>;
  /** Undoes the workspace's latest edit. */
  undo(): Promise<void>;
  /** Fails while the mark of a restore stands. */
  look(): Promise<Sight>;
}

export interface Sight {
  rows: number;
  /**
   * Equal only for equal records in equal indexes. It leaves out chat turns that were cut off, if
   * they hold the question once and the beginning of the answer.
   */
  fingerprint: string;
  /** How many edits the workspace can undo. */
  undoable: number;
  /** How many chat turns were cut off. */
  cutOff: number;
  /** Whether a restore's safety copy is still there. */
  leftovers: boolean;
}

export const QUESTION = "Where did it go?";

/** Returns the first `count` pieces of the relay's answer. */
export function answerPieces(count: number): string[] {
  return Array.from({ length: count }, (_, index) => `${index} € `);
}

/** The id of the message that arrives last. */
export const lastMessageId = (count: number) => `message-${count - 1}`;
