import type { FileReadResult } from "@quibra/common";

/** The host's answer to a read, where no answer and an empty file are failures too. */
export function withContent(answer: FileReadResult | undefined): FileReadResult {
  return answer && ("error" in answer || answer.content) ? answer : { error: "no content" };
}
