/** Helpers that build DOM elements. Strings are always inserted as text, never as markup. */

type Listeners = {
  [E in keyof HTMLElementEventMap as `on${E}`]?: (event: HTMLElementEventMap[E]) => void;
};

/** Holds HTML attributes and event listeners: `{ class: "row", onclick: open }`. */
export type Props = Listeners & {
  /** False, null and undefined leave the attribute out; true writes it without a value. */
  [attribute: string]: string | number | boolean | null | undefined | ((event: never) => void);
};

export type Child = Node | string | number | false | null | undefined;

export function h<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  props: Props = {},
  ...children: Child[]
): HTMLElementTagNameMap[Tag] {
  return build(document.createElement(tag), props, children);
}

/** Works like `h`, for SVG elements. */
export function svg<Tag extends keyof SVGElementTagNameMap>(
  tag: Tag,
  props: Props = {},
  ...children: Child[]
): SVGElementTagNameMap[Tag] {
  return build(document.createElementNS("http://www.w3.org/2000/svg", tag), props, children);
}

/** Creates a button that does not submit its form. */
export function button(props: Props, ...children: Child[]): HTMLButtonElement {
  return h("button", { type: "button", ...props }, ...children);
}

/** Joins the truthy names into a class attribute: `classes("row", isOpen && "is-open")`. */
export function classes(...names: (string | false | null | undefined)[]): string {
  return names.filter(Boolean).join(" ");
}

/** Replaces the parent's children, skipping false, null and undefined. */
export function setChildren(parent: Element, ...children: Child[]): void {
  parent.replaceChildren(...nodesOf(children));
}

export function stop(event: Event): void {
  event.stopPropagation();
}

function build<E extends Element>(element: E, props: Props, children: Child[]): E {
  for (const [name, value] of Object.entries(props)) {
    if (typeof value === "function") {
      element.addEventListener(name.slice("on".length), value as EventListener);
    } else if (isGiven(value)) {
      element.setAttribute(name, value === true ? "" : String(value));
    }
  }
  element.append(...nodesOf(children));
  return element;
}

function nodesOf(children: Child[]): (Node | string)[] {
  return children.filter(isGiven).map((child) => (child instanceof Node ? child : String(child)));
}

function isGiven(value: unknown): boolean {
  return value !== false && value !== null && value !== undefined;
}
