/** Builds elements. Text is text here, never markup. */

type Listeners = {
  [E in keyof HTMLElementEventMap as `on${E}`]?: (event: HTMLElementEventMap[E]) => void;
};

/** Attributes by their names in markup, and listeners: `{ class: "row", onclick: open }`. */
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

/** As `h`, for the elements of a drawing. */
export function svg<Tag extends keyof SVGElementTagNameMap>(
  tag: Tag,
  props: Props = {},
  ...children: Child[]
): SVGElementTagNameMap[Tag] {
  return build(document.createElementNS("http://www.w3.org/2000/svg", tag), props, children);
}

/** A button that submits no form. */
export function button(props: Props, ...children: Child[]): HTMLButtonElement {
  return h("button", { type: "button", ...props }, ...children);
}

/** The names that are given, as one class attribute: `classes("row", isOpen && "is-open")`. */
export function classes(...names: (string | false | null | undefined)[]): string {
  return names.filter(Boolean).join(" ");
}

/** Puts the children in the place of those that the parent has. */
export function setChildren(parent: Element, ...children: Child[]): void {
  parent.replaceChildren(...nodesOf(children));
}

/** A listener that keeps the event from the elements around its target. */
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
