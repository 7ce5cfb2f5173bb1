/** The start of the whole application with a full exchange folder. This runs in Node. */

import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { at, peerMessage } from "#js/family-chat/testing.ts";
import type { Figure } from "./figure.ts";

const LINES = 10_000;

/** Returns the start figure again, with another device's messages waiting in the folder. */
export function withFamilyFiles(start: Figure, home: string): Figure {
  const drive = join(home, "Library/Mobile Documents");
  const folder = join(drive, "com~apple~CloudDocs/quib/family-chat");
  return {
    ...start,
    work: `family: ${start.work} with 10,000 lines in the folder`,
    async measure() {
      mkdirSync(folder, { recursive: true });
      writeFileSync(join(folder, "msg-peer.ndjson"), Array.from({ length: LINES }, line).join(""));
      // The host reports each replay on the console, which would bury the figures.
      const { log } = console;
      console.log = () => {};
      try {
        return await start.measure();
      } finally {
        console.log = log;
        rmSync(drive, { recursive: true });
      }
    },
  };
}

function line(_: unknown, index: number): string {
  const message = peerMessage({ id: `message-${index}`, sentAt: at(index) });
  return `${JSON.stringify(message)}\n`;
}
