/** Shows a Markdown document, reports its headings and can scroll to one of them. */

import { attempt } from "../../lib/attempt.ts";
import { classes, h } from "../../lib/dom.ts";
import { required } from "../../lib/required.ts";
import { addStyleOnce } from "../../lib/style.ts";
import { type Heading, renderMarkdown } from "./markdown.ts";
import style from "./md-viewer.css?inline";

export { type Heading, renderMarkdown } from "./markdown.ts";

export interface MdViewerOptions {
  /** The returned HTML is inserted as it is, so the renderer must escape the document's text. */
  renderer?(md: string): { html: string; headings?: Heading[] };
  /** Called after every `setContent`. */
  onHeadings?(headings: Heading[]): void;
  className?: string;
  emptyText?: string;
}

export interface MdViewer {
  el: HTMLElement;
  setContent(md: string | null | undefined): void;
  scrollToHeading(id: string): void;
  getHeadings(): Heading[];
  destroy(): void;
}

/** The gap in pixels between the viewer's top edge and a heading that it has scrolled to. */
const HEADING_MARGIN = 8;

export function createMdViewer(host: Element | null, options: MdViewerOptions = {}): MdViewer {
  required(host, "createMdViewer: host element required");
  addStyleOnce("ui-md-viewer-base-styles-v1", style);
  const { renderer = renderMarkdown, emptyText = "No document." } = options;

  const props = {
    class: classes("ui-md-viewer empty", options.className),
    tabindex: 0,
    "aria-label": "Document",
  };
  const el = h("article", { ...props, onclick: followLink, onauxclick: followLink }, emptyText);
  let headings: Heading[] = [];
  host.append(el);

  function setContent(md: string | null | undefined): void {
    const text = String(md ?? "");
    headings = [];
    if (el.classList.toggle("empty", text === "")) el.textContent = emptyText;
    else render(text);
    attempt(() => options.onHeadings?.([...headings]));
    if (text !== "") el.scrollTop = 0;
  }

  function render(text: string): void {
    try {
      const rendered = renderer(text);
      el.innerHTML = rendered.html;
      headings = rendered.headings ?? [];
    } catch (error) {
      console.error("ui-md-viewer render error", error);
      const message = (error instanceof Error && error.message) || String(error);
      el.replaceChildren(h("pre", { class: "ui-md-viewer__error" }, `Render error: ${message}`));
    }
  }

  function headingOf(id: string): HTMLElement | undefined {
    return [...el.querySelectorAll<HTMLElement>("[id]")].find((element) => element.id === id);
  }

  function scrollToHeading(id: string): void {
    const target = headingOf(id);
    if (!target) return;
    const distance = target.getBoundingClientRect().top - el.getBoundingClientRect().top;
    el.scrollTo({ top: el.scrollTop + distance - HEADING_MARGIN, behavior: "instant" });
  }

  /**
   * A link must never navigate the page itself, because the page's URL is the application's route.
   */
  function followLink(event: MouseEvent): void {
    const link = event.target instanceof Element ? event.target.closest("a") : null;
    if (!link) return;
    if (/^(https?|mailto):$/.test(link.protocol) && link.origin !== location.origin) {
      // The desktop window hands such a link to the system; a browser opens another tab.
      link.target = "_blank";
      link.rel = "noopener noreferrer";
      return;
    }
    event.preventDefault();
    const address = link.getAttribute("href") ?? "";
    const heading = address.startsWith("#") && headingOf(address.slice(1));
    if (!heading || event.type !== "click") return;
    scrollToHeading(heading.id);
    // The focus moves too, or the next Tab would scroll back to the link.
    heading.tabIndex = -1;
    heading.focus({ preventScroll: true });
  }

  return {
    el,
    setContent,
    scrollToHeading,
    getHeadings: () => [...headings],
    destroy: () => el.remove(),
  };
}
