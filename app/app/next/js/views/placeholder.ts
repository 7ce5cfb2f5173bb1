import { h } from "../../../js/lib/dom.ts";
import type { ViewModule } from "../view.ts";

/** Stands in for a view that is still to come. */
export function placeholder(label: string): ViewModule {
  return {
    mount(host) {
      host.append(h("p", { class: "view-empty" }, `Still to come: ${label}`));
      return {};
    },
  };
}
