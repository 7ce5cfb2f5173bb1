/**
 * Lets a redraw keep the elements that have not changed. A live region then announces only what is
 * new, photos do not load again, and the focus and a text selection stay where they are.
 */

export interface ElementCache {
  /** Returns the element made for an equal key in the last redraw, or else a new one. */
  reuse(key: unknown[], create: () => HTMLElement): HTMLElement;
  /** Ends a redraw, and forgets the elements that it did not ask for. */
  sweep(): void;
}

/** Keys are compared by their JSON, and must hold everything that the element shows. */
export function createElementCache(): ElementCache {
  let previous = new Map<string, HTMLElement>();
  let current = new Map<string, HTMLElement>();
  return {
    reuse(key, create) {
      const text = JSON.stringify(key);
      const el = previous.get(text) ?? create();
      current.set(text, el);
      return el;
    },
    sweep() {
      previous = current;
      current = new Map();
    },
  };
}

/** Works like `setChildren`, but leaves alone the children that are already in their place. */
export function patchChildren(parent: HTMLElement, children: (HTMLElement | false)[]): HTMLElement {
  const wanted = new Set<Element>(children.filter((child) => child !== false));
  for (const child of [...parent.children]) if (!wanted.has(child)) child.remove();
  let next = parent.firstElementChild;
  for (const child of wanted) {
    if (child === next) next = child.nextElementSibling;
    else parent.insertBefore(child, next);
  }
  return parent;
}
