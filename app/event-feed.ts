/**
 * Feeds a long run of events to the page in batches, one batch at a time. The host's answers and
 * the page's own files come through the same pipe, so they wait for one batch at most.
 */

import type { HostEvent } from "@quibra/common";
import type { PagePort } from "./desktop/types.ts";

export interface EventFeed {
  push(event: HostEvent): void;
  /** Sets the document that listens. While there is none, the events wait. */
  deliverTo(port: PagePort | undefined): void;
}

/** The most characters in a batch. An event that is longer travels alone. */
const BATCH_LENGTH = 100_000;

export function createEventFeed(): EventFeed {
  const pending: string[] = [];
  let reader: { port: PagePort; isBusy: boolean } | undefined;

  async function drain(): Promise<void> {
    const to = reader;
    if (!to || to.isBusy) return;
    to.isBusy = true;
    while (to === reader && pending.length > 0) await to.port.post(takeBatch());
    to.isBusy = false;
  }

  function takeBatch(): string {
    let length = 0;
    const end = pending.findIndex((text, index) => {
      length += text.length;
      return index > 0 && length > BATCH_LENGTH;
    });
    return `[${pending.splice(0, end < 0 ? pending.length : end).join(",")}]`;
  }

  return {
    push(event) {
      pending.push(JSON.stringify(event));
      void drain();
    },
    deliverTo(port) {
      reader = port && { port, isBusy: false };
      void drain();
    },
  };
}
