/** Stored data changes behind the user's back. Showing that must not cost them what they are doing. */

export interface HeldRefresh {
  /** Requests that follow each other closely make one refresh, which waits while the user is busy. */
  request(): void;
  /** The view has been mounted afresh anyway. */
  cancel(): void;
}

const PAUSE_MS = 200;

export function createHeldRefresh(refresh: () => void, isBusy: () => boolean): HeldRefresh {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const cancel = () => clearTimeout(timer);

  // There are too many ways to stop being busy to listen for them all, so it looks again.
  function request(): void {
    cancel();
    timer = setTimeout(() => (isBusy() ? request() : refresh()), PAUSE_MS);
  }

  return { request, cancel };
}
