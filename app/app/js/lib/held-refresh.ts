/** Delays a refresh after a background change until it would not interrupt the user. */

export interface HeldRefresh {
  /** Schedules a refresh. Requests in quick succession share one, and it waits while `isBusy`. */
  request(): void;
  /** Drops the pending refresh, for example because the view was remounted anyway. */
  cancel(): void;
}

const PAUSE_MS = 200;
/** A steady stream of requests, as for a thousand notes, delays a refresh by at most this many pauses. */
const MOST_PAUSES = 15;

export function createHeldRefresh(refresh: () => void, isBusy: () => boolean): HeldRefresh {
  let pending: { timer: ReturnType<typeof setInterval>; pauses: number } | undefined;
  let wasAsked = false;

  // This polls, because too many different events can end the user's busy state.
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
