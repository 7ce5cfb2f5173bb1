/** Stored data changes behind the user's back. Showing that must not cost them what they are doing. */

export interface HeldRefresh {
  /** Requests that follow each other closely make one refresh, which waits while the user is busy. */
  request(): void;
  /** The view has been mounted afresh anyway. */
  cancel(): void;
}

const PAUSE_MS = 200;
/** Where requests keep coming, as for a thousand notes, what came first is shown after so many. */
const MOST_PAUSES = 15;

export function createHeldRefresh(refresh: () => void, isBusy: () => boolean): HeldRefresh {
  let pending: { timer: ReturnType<typeof setInterval>; pauses: number } | undefined;
  let wasAsked = false;

  // There are too many ways to stop being busy to listen for them all, so it looks now and then.
  function look(): void {
    const isGathering = pending && wasAsked && ++pending.pauses < MOST_PAUSES;
    wasAsked = false;
    if (isGathering || isBusy()) return;
    cancel();
    refresh();
  }

  function cancel(): void {
    clearInterval(pending?.timer);
    pending = undefined;
  }

  return {
    cancel,
    request() {
      wasAsked = pending !== undefined;
      pending ??= { timer: setInterval(look, PAUSE_MS), pauses: 0 };
    },
  };
}
