/** Shows one Document or dovet over its whole list, with its headings as a table of contents. */

import { button, type Child, h, setChildren } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { createMdViewer, type Heading } from "#js/ui/md-viewer/md-viewer.ts";
import { createSplitter } from "#js/ui/splitter.ts";
import { destroyAll } from "./record-list.ts";
import { shownTitle, type WorkbenchRow } from "./records.ts";

export interface ReaderOptions {
  /** What the reader covers. It cannot be reached while the reader is open. */
  covered: HTMLElement;
  emptyText: string;
  /** The preference that holds the width of the contents. */
  sidebarKey: string;
  onClose(): void;
}

export type ReaderText = Pick<WorkbenchRow, "code" | "title" | "body">;

export interface Reader {
  /** `fields` go into the header, after the title. */
  open(text: ReaderText, fields?: Child): void;
  isOpen(): boolean;
  destroy(): void;
}

/** Appends the closed reader to `host`, which must be positioned. */
export function createReader(host: HTMLElement, options: ReaderOptions): Reader {
  const { covered, emptyText } = options;
  const header = h("div", { class: "record-header" });
  const back = button(
    {
      class: "quib-icon-btn",
      "aria-label": "Back to list",
      "data-tip": "Back to list (Esc)",
      onclick: close,
    },
    icon("chevron-left"),
  );
  const links = h("div", { class: "reader__links" });
  const sidebar = h(
    "nav",
    { class: "reader__contents", "aria-label": "Contents" },
    h("div", { class: "quib-caption" }, "Contents"),
    links,
  );
  const main = h("div", { class: "reader__main" }, sidebar);
  const splitter = createSplitter({
    min: 180,
    max: 480,
    initial: 240,
    target: sidebar,
    cssVar: "--contents-width",
    cssVarScope: main,
    persistKey: options.sidebarKey,
  });
  main.append(splitter.el);
  const viewer = createMdViewer(main, { emptyText, onHeadings: showContents });
  const el = h("section", { class: "reader", "aria-label": "Reader", hidden: true }, header, main);
  host.append(el);

  function open(text: ReaderText, fields?: Child): void {
    setChildren(header, back, ...recordHeading(text), fields);
    drawIcons(back);
    setOpen(true);
    viewer.setContent(text.body);
    sidebar.scrollTop = 0;
    viewer.el.focus();
  }

  function close(): void {
    leaveField();
    setOpen(false);
    options.onClose();
  }

  function setOpen(isOpen: boolean): void {
    el.hidden = !isOpen;
    covered.inert = isOpen;
    if (isOpen) document.addEventListener("keydown", takeEscape);
    else document.removeEventListener("keydown", takeEscape);
  }

  function takeEscape(event: KeyboardEvent): void {
    // A menu or the palette above the reader prevents the Escape that closes it.
    if (event.key !== "Escape" || event.defaultPrevented || event.isComposing) return;
    event.preventDefault();
    if (!leaveField()) close();
  }

  /** Moves the focus out of a text field, so that the field saves. Returns whether it was in one. */
  function leaveField(): boolean {
    const isInField = header.querySelector("input:focus") !== null;
    if (isInField) viewer.el.focus();
    return isInField;
  }

  function showContents(headings: Heading[]): void {
    setChildren(links, headings.length === 0 && h("p", { class: "record-muted" }, "No headings."));
    for (const heading of headings) links.append(contentsLink(heading));
  }

  /** It has no `href`, because the page's fragment is the application's route. */
  function contentsLink({ id, level, text }: Heading): HTMLElement {
    const onclick = () => viewer.scrollToHeading(id);
    return button(
      { class: "quib-cut", role: "link", "data-level": level, "data-tip": text, onclick },
      text,
    );
  }

  return {
    open,
    isOpen: () => !el.hidden,
    destroy() {
      leaveField();
      setOpen(false);
      destroyAll(viewer, splitter);
    },
  };
}

/** Returns the code and the title, for a header. */
export function recordHeading(text: Pick<ReaderText, "code" | "title">): HTMLElement[] {
  return [
    h("span", { class: "record-code quib-cut" }, text.code),
    h("h2", { class: "quib-cut" }, shownTitle(text)),
  ];
}
