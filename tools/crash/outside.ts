/** What happens outside the page while it works: the relay answers, and the family writes. */

import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { callsTool, event, textPiece, textStart } from "../../app/app/js/chat/sample-events.ts";
import {
  at,
  peerMember,
  peerMessage,
  peerThread,
  saying,
} from "../../app/app/js/family-chat/testing.ts";
import { type Step, serveRelay } from "../../tests/chat-relay.ts";
import { answerPieces, type Work } from "./works.ts";

export interface Outside {
  relayUrl: string;
  /** Empties the household's folder. */
  reset(): void;
  /** To be called as the page begins with the work. */
  begin(work: Work, size: number): void;
  /** Whether the relay has been asked since the last `begin`. */
  wasAsked(): boolean;
}

export async function prepareOutside(): Promise<Outside> {
  const relay = await serveRelay();
  const drive = join(homedir(), "Library/Mobile Documents/com~apple~CloudDocs/quib/family-chat");

  const begin: Partial<Record<Work, (size: number) => void>> = {
    answer(size) {
      const pieces = answerPieces(size).map((text) => textPiece(text));
      const half = size / 2;
      const paced = (piece: string): Step[] => [piece, () => wait(2)];
      relay.requests.length = 0;
      relay.answerWith(
        textStart(),
        ...pieces.slice(0, half).flatMap(paced),
        callsTool("t1", "getMonthlyTotals"),
        relay.resultOf("t1"),
        ...pieces.slice(half).flatMap(paced),
        event({ tokens: size }, "quib_usage_total"),
      );
    },
    family(size) {
      const write = (name: string, records: object[]) =>
        writeFileSync(
          join(drive, name),
          records.map((each) => `${JSON.stringify(each)}\n`).join(""),
        );
      write("members.ndjson", [peerMember()]);
      write("threads.ndjson", [peerThread()]);
      write("msg-peer-device.ndjson", familyMessages(size));
    },
  };

  return {
    relayUrl: relay.url,
    reset() {
      rmSync(drive, { recursive: true, force: true });
      mkdirSync(drive, { recursive: true });
    },
    begin: (work, size) => begin[work]?.(size),
    wasAsked: () => relay.requests.length > 0,
  };
}

/** Every tenth message is followed by a later copy of itself, with another text. */
function familyMessages(count: number): object[] {
  return Array.from({ length: count }, (_, index) => {
    const id = `message-${index}`;
    const first = peerMessage({ id, contents: saying(`Text ${index}`), sentAt: at(index) });
    if (index % 10 > 0) return [first];
    const edited = { at: at(index + 1), history: [`Text ${index}`] };
    return [first, { ...first, contents: saying("Edited"), edited, updatedAt: at(index + 1) }];
  }).flat();
}
