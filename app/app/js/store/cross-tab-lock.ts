import { createQueue, type Queue } from "@quibra/common";

/**
 * Returns a function that runs jobs one at a time, under a lock shared by all tabs that use the
 * same name. The browser releases the lock if its tab dies. Web Locks need a secure context, so
 * over plain HTTP the lock covers only this tab.
 */
export function createCrossTabLock(name: string): Queue {
  const queue = createQueue();
  return (job) => queue(async () => (navigator.locks ? navigator.locks.request(name, job) : job()));
}
