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

function ignore(): void {}
