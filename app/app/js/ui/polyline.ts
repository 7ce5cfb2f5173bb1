/** Places a series of values in a drawing, as the points of a line. */

/** The part of a drawing that the line may fill. */
export interface Plot {
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface Scale {
  lowest: number;
  /** Between the lowest and the highest value, or 1 if they are the same. */
  range: number;
  xOf(index: number): number;
  yOf(value: number): number;
}

/**
 * Returns the scale on which `values` reach from the bottom of the plot to its top, and `count`
 * points from its left to its right. Values that are all the same lie at the bottom.
 */
export function scaleTo(plot: Plot, values: readonly number[], count = values.length): Scale {
  const lowest = Math.min(...values);
  const range = Math.max(...values) - lowest || 1;
  const { left, top, width, height } = plot;
  return {
    lowest,
    range,
    xOf: (index) => left + (index * width) / Math.max(count - 1, 1),
    yOf: (value) => top + height - ((value - lowest) / range) * height,
  };
}

/** Returns the `points` of an SVG polyline. */
export function polyline(values: readonly number[], { xOf, yOf }: Scale): string {
  return values
    .map((value, index) => `${xOf(index).toFixed(1)},${yOf(value).toFixed(1)}`)
    .join(" ");
}
