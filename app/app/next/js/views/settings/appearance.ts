import { button, classes, h } from "#js/lib/dom.ts";
import { applyDensity, DENSITY_LABELS, readDensity } from "#js/ui/density.ts";
import { card, rowSelect, section } from "#js/ui/settings-rows.ts";
import { onChange, state } from "../../app-state.ts";
import { applyTheme } from "../../appearance.ts";
import { THEMES, type Theme } from "../../theme-registry.ts";

export function renderAppearance(
  panel: HTMLElement,
  rerender: () => void,
  signal: AbortSignal,
): void {
  // The command palette can change the theme too. Rendering subscribes again, so it has to wait
  // until the listeners have run.
  const unsubscribe = onChange("theme", () => queueMicrotask(() => signal.aborted || rerender()));
  signal.addEventListener("abort", unsubscribe);

  const themes = h("div", { class: "settings__themes" }, ...THEMES.map(themeCard));
  const density = rowSelect({
    id: "settings-density",
    label: "Density",
    desc: "Compact, default, or relaxed row heights.",
    value: readDensity(),
    options: DENSITY_LABELS,
    onChange: applyDensity,
  });
  panel.append(
    section({ title: "Theme", intro: "Colors and palette. Live preview." }, themes),
    section({ title: "View density", intro: "Row spacing in tables and lists." }, card(density)),
  );
}

function themeCard({ id, label, desc, bodyClass }: Theme): HTMLElement {
  const isActive = id === state.theme;
  return button(
    {
      class: "settings__theme",
      "data-key": id,
      "aria-pressed": String(isActive),
      onclick: () => applyTheme(id),
    },
    // The theme's class gives the preview that theme's colours, whichever one the page has.
    h("span", { class: classes("settings__preview", bodyClass) }),
    h(
      "span",
      { class: "settings__label" },
      label,
      isActive && h("span", { class: "settings__tag" }, "✓ Active"),
    ),
    h("span", { class: "settings__desc" }, desc),
  );
}
