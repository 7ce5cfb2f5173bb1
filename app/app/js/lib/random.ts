/** Numbers between 0 and 1, in the same order for the same seed. */
export type Random = () => number;

export function seeded(seed: number): Random {
  let state = seed;
  return () => {
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
}

/** A whole number from 0 up to the limit, which is left out. */
export function below(random: Random, limit: number): number {
  return Math.floor(random() * limit);
}
