import { type Failure, messageOf } from "@quibra/common";

/** What the work gives or, where it fails, its message as an answer like any other. */
export async function orFailure<T>(work: () => T | Promise<T>): Promise<T | Failure> {
  try {
    return await work();
  } catch (error) {
    return { error: messageOf(error) };
  }
}
