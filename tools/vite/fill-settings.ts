/** Fills in build settings for one build, which a release does in their module. */

import type { Plugin } from "vite";

export type BuildSettings = Partial<
  Record<keyof typeof import("@quibra/common/build-settings"), string>
>;

export function fillSettings(settings: BuildSettings): Plugin {
  return {
    name: "quibra:fill-settings",
    enforce: "pre",
    transform(code, id) {
      if (!id.endsWith("/build-settings.ts")) return null;
      return Object.entries(settings).reduce(
        (text, [name, value]) =>
          text.replace(`${name}: string = ""`, () => `${name}: string = ${JSON.stringify(value)}`),
        code,
      );
    },
  };
}
