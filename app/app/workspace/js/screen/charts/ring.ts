/** The segments of the ring charts, and the amounts in their hover titles. */

import { arcPath } from "#js/ui/donut.ts";

export interface Ring {
  centre: number;
  outer: number;
  inner: number;
  /** Between two segments, in radians. */
  gap: number;
}

export interface Segment {
  /** The angles in radians, clockwise from the right. */
  from: number;
  to: number;
  path: string;
}

/** The angle at which a ring begins. */
export const TOP = -Math.PI / 2;

export function spanOf(share: number): number {
  return share * 2 * Math.PI;
}

/** Returns undefined for a share that the gap takes up whole. */
export function ringSegment(ring: Ring, angle: number, share: number): Segment | undefined {
  const { centre, outer, inner, gap } = ring;
  const sweep = spanOf(share) - gap;
  if (!(sweep > 0)) return undefined;
  const from = angle + gap / 2;
  const to = from + sweep;
  return { from, to, path: arcPath(centre, centre, outer, inner, from, to) };
}

/** Returns "$1.2K" or "$850", or "$1K" without decimals. */
export function shortMoney(amount: number, decimals: 0 | 1 = 1): string {
  const size = Math.abs(amount);
  return size >= 1000 ? `$${(size / 1000).toFixed(decimals)}K` : `$${Math.round(size)}`;
}
