/** Lets markup name the function that a click calls. */

import type { Props } from "#js/lib/dom.ts";

declare global {
  /** Every function that an element can name, with its type. `names.ts` fills this in. */
  interface NamedFunctions {}
}

type AnyFunction = (...args: never[]) => unknown;

/** The arguments of a named function. They must survive a round trip through JSON. */
type ArgumentsOf<Name extends keyof NamedFunctions> = NamedFunctions[Name] extends AnyFunction
  ? Parameters<NamedFunctions[Name]>
  : never;

/**
 * Returns the attributes with which a click on an element calls the named function. Of nested
 * elements, only the innermost acts.
 */
export function press<Name extends keyof NamedFunctions>(
  name: Name,
  ...args: ArgumentsOf<Name>
): Props {
  return {
    "data-action": name,
    ...(args.length > 0 && { "data-args": JSON.stringify(args) }),
  };
}

/** Reads the arguments that `press` wrote. */
export function pressedArgs(element: HTMLElement): unknown[] {
  return JSON.parse(element.dataset.args ?? "[]");
}
