import type { FileReadResult } from "@quibra/common";

/** Returns the result of a file read, with a missing result or an empty file as an error. */
export function withContent(answer: FileReadResult | undefined): FileReadResult {
  return answer && ("error" in answer || answer.content) ? answer : { error: "no content" };
}
