import { emptyState } from "#js/ui/controls.ts";
import type { ViewModule } from "../view.ts";
import { nextStep } from "./_shared/stored-list.ts";

/** Stands in for a view that is still to come, and leads to those that are there. */
export function placeholder(label: string): ViewModule {
  return {
    mount(host, ctx) {
      host.append(emptyState(`Still to come: ${label}`, nextStep(ctx, false), nextStep(ctx, true)));
      return {};
    },
  };
}
