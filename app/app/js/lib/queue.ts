/** Asynchronous jobs, one after another. */

/** Runs the job when all earlier ones have ended, well or not. A job must not wait for a later one. */
export type Queue = <T>(job: () => Promise<T>) => Promise<T>;

export function createQueue(): Queue {
  let last: Promise<unknown> = Promise.resolve();
  return (job) => {
    const result = last.then(job);
    // Without the result, which may be large and would stay until the next job.
    last = result.then(ignore, ignore);
    return result;
  };
}

/**
 * A queue whose jobs also take turns with those of the same name in the site's other tabs. The
 * browser ends the turn of a tab that dies. A site served without encryption has no such locks.
 */
export function createSiteQueue(name: string): Queue {
  const queue = createQueue();
  return (job) => queue(async () => (navigator.locks ? navigator.locks.request(name, job) : job()));
}

function ignore(): void {}
