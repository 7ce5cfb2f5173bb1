/** The small pieces that Home's tiles and cards have in common. */

import { type Child, h } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";

/** `name` becomes a modifier class, and `tool` stands opposite the title. */
export function card(name: string, title: string, content: Child, tool?: Child): HTMLElement {
  const head = h("div", { class: "home-card__head" }, h("h2", {}, title), tool);
  return h("section", { class: `home-card home-card--${name}` }, head, content);
}

/** Shows an arrow and the size of a change. It is marked as good if it goes the `welcome` way. */
export function renderDelta(delta: number, welcome: "rise" | "fall", suffix?: string): HTMLElement {
  const arrow = delta === 0 ? "→" : delta > 0 ? "↗" : "↘";
  const direction = delta > 0 ? "rise" : "fall";
  const tone = delta === 0 ? "neutral" : direction === welcome ? "good" : "bad";
  return h(
    "span",
    { class: "home-delta", "data-tone": tone },
    `${arrow} ${formatMoney(delta, { sign: "none" })}`,
    suffix && h("span", { class: "home-muted" }, ` · ${suffix}`),
  );
}
