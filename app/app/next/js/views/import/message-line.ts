import { type Child, h, setChildren } from "#js/lib/dom.ts";

/** A line of the page that tells how something went. A screen reader reads each message out. */
export interface MessageLine {
  el: HTMLElement;
  /** Without anything to say, it is empty. */
  say(...message: Child[]): void;
  fail(message: string): void;
  isEmpty(): boolean;
}

export function createMessageLine(className: string): MessageLine {
  const el = h("div", { class: `import__message ${className}`, role: "status" });
  const show = (isError: boolean, message: Child[]) => {
    el.classList.toggle("is-error", isError);
    setChildren(el, ...message);
  };
  return {
    el,
    say: (...message) => show(false, message),
    fail(message) {
      show(true, [message]);
      el.scrollIntoView({ block: "nearest" });
    },
    isEmpty: () => !el.hasChildNodes(),
  };
}
