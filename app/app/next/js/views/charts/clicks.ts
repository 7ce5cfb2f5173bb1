/** Tells a single click from a double click, for targets on which the two do different things. */

import type { Props } from "#js/lib/dom.ts";

export interface Clicks {
  /** Returns the listeners for one target. Enter counts as a single click, Space as a double one. */
  attachClicks(single: () => void, double: () => void): Props;
  /** Drops a single click that is still waiting. */
  cancel(): void;
}

/** How long a single click waits for a second one. */
const DBLCLICK_MS = 240;

/** All targets share one timer, so it survives a render that replaces the clicked element. */
export function createClicks(): Clicks {
  let timer: ReturnType<typeof setTimeout> | undefined;

  function cancel(): void {
    clearTimeout(timer);
    timer = undefined;
  }

  function run(action: () => void): void {
    cancel();
    action();
  }

  function attachClicks(single: () => void, double: () => void): Props {
    return {
      onclick(event) {
        event.stopPropagation();
        timer ??= setTimeout(run, DBLCLICK_MS, single);
      },
      ondblclick(event) {
        event.stopPropagation();
        run(double);
      },
      onkeydown(event) {
        if (event.key !== "Enter" && event.key !== " ") return;
        event.preventDefault();
        run(event.key === "Enter" ? single : double);
      },
    };
  }

  return { attachClicks, cancel };
}
