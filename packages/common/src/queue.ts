/** Runs asynchronous jobs one at a time. */

/**
 * Runs the job after all earlier ones have settled, and returns its result. A job that awaits a
 * later job of the same queue deadlocks.
 */
export type Queue = <T>(job: () => Promise<T>) => Promise<T>;

export function createQueue(): Queue {
  let last: Promise<unknown> = Promise.resolve();
  return (job) => {
    const result = last.then(job);
    // The result is dropped here, or a large one would stay in memory until the next job.
    last = result.then(ignore, ignore);
    return result;
  };
}

function ignore(): void {}
