/**
 * Derives readable colours from a member's colour. That is any text a peer has written, so it is
 * resolved to numbers here and never reaches a style as it stands.
 */

import { colorForMemberId } from "#js/family-chat/records.ts";

/** Both text colours keep a contrast of at least 4.5 to 1. */
export interface MemberColors {
  disc: string;
  /** For text on the disc. */
  initials: string;
  /** For text on the page's own surfaces, in a light or a dark theme. */
  name: string;
}

type Rgb = number[];

/** The relative luminances that bound readable text on white, and on the themes' surfaces. */
const MOST_UNDER_WHITE = 0.18;
const MOST_ON_LIGHT = 0.14;
const LEAST_ON_DARK = 0.32;

const cache = new Map<string, MemberColors>();

/** Falls back to the colour of the id if `color` is missing or is not a colour. */
export function memberColors(memberId: string, color = ""): MemberColors {
  const fallback = colorForMemberId(memberId);
  const key = fallback + color;
  const colors = cache.get(key) ?? colorsFor(resolve(color, fallback));
  cache.set(key, colors);
  return colors;
}

function colorsFor(rgb: Rgb): MemberColors {
  const onLight = shiftUntil(rgb, 0, (value) => value <= MOST_ON_LIGHT);
  const onDark = shiftUntil(rgb, 255, (value) => value >= LEAST_ON_DARK);
  return {
    disc: css(rgb),
    initials: luminance(rgb) <= MOST_UNDER_WHITE ? "#fff" : "#000",
    name: `light-dark(${css(onLight)}, ${css(onDark)})`,
  };
}

/** Paints the colour on white and reads it back. A canvas ignores a style that it cannot parse. */
function resolve(color: string, fallback: string): Rgb {
  const canvas = new OffscreenCanvas(1, 1).getContext("2d", { willReadFrequently: true });
  if (!canvas) return [0, 0, 0];
  canvas.fillStyle = "#fff";
  canvas.fillRect(0, 0, 1, 1);
  canvas.fillStyle = fallback;
  canvas.fillStyle = color;
  canvas.fillRect(0, 0, 1, 1);
  return [...canvas.getImageData(0, 0, 1, 1).data.slice(0, 3)];
}

/** Mixes in more and more black (0) or white (255), until the luminance is accepted. */
function shiftUntil(rgb: Rgb, target: number, accepts: (luminance: number) => boolean): Rgb {
  for (let share = 0; share < 1; share += 0.05) {
    const mixed = rgb.map((channel) => Math.round(channel + (target - channel) * share));
    if (accepts(luminance(mixed))) return mixed;
  }
  return rgb.map(() => target);
}

/** Returns the relative luminance as WCAG defines it. */
function luminance(rgb: Rgb): number {
  const [red = 0, green = 0, blue = 0] = rgb.map((channel) => {
    const share = channel / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function css(rgb: Rgb): string {
  return `rgb(${rgb.join(" ")})`;
}
