/** What the recognisers of the rule stage share. */

import type { Labels, StageResult } from "../records.ts";

type Answer = Omit<StageResult, "source" | "needsReview"> & { needsReview?: boolean };

export function answer(result: Answer): StageResult {
  return { needsReview: false, source: "rules", ...result };
}

/** The labels with a tag list of their own. */
export function labels({ cat, sub, tags }: Labels, ...moreTags: string[]) {
  return { cat, sub, tags: [...tags, ...moreTags] };
}

/** The first entry whose key the text holds, in either case. */
export function findByFragment<T>(
  map: Readonly<Record<string, T>>,
  text: string,
): [fragment: string, value: T] | undefined {
  const upper = text.toUpperCase();
  return Object.entries(map).find(([fragment]) => upper.includes(fragment.toUpperCase()));
}
