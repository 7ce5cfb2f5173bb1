import { createQueue, type Queue } from "@quibra/common";

/**
 * A queue whose jobs also take turns with those of the same name in the site's other tabs. The
 * browser ends the turn of a tab that dies. A site served without encryption has no such locks.
 */
export function createSiteQueue(name: string): Queue {
  const queue = createQueue();
  return (job) => queue(async () => (navigator.locks ? navigator.locks.request(name, job) : job()));
}
