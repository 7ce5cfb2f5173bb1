import { type Child, h } from "#js/lib/dom.ts";

/** A plain table under its heading. `body` has its rows; the style sheet aligns its columns. */
export function captionedTable(
  caption: Child[],
  headings: readonly string[],
  body: readonly HTMLElement[],
): HTMLElement[] {
  const names = headings.map((name) => (name ? h("th", {}, name) : h("td")));
  const head = h("thead", {}, h("tr", {}, ...names));
  return [
    heading(...caption),
    h("table", { class: "import__table" }, head, h("tbody", {}, ...body)),
  ];
}

export function heading(...caption: Child[]): HTMLElement {
  return h("h2", { class: "import__heading" }, ...caption);
}

export function cells(...contents: Child[]): HTMLElement[] {
  return contents.map((content) => h("td", { class: "quib-cut" }, content));
}
