/** The Help tab: lists, searches and shows the articles that ship with the application. */

import { type FaqEntry, fetchFaq, SECTIONS } from "#js/faq.ts";
import { button, h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { icon } from "#js/lib/icons.ts";
import { textButton } from "#js/ui/controls.ts";
import { card, note, section } from "#js/ui/settings-rows.ts";
import { renderMarkdown } from "./help-markdown.ts";

/** Kept until the page reloads. It is empty after a failed load. */
let _faqEntries: FaqEntry[] | undefined;

export function renderHelp(panel: HTMLElement): void {
  let query = "";

  const field = h("input", {
    type: "search",
    placeholder: "Search help…",
    "aria-label": "Search help",
    autocomplete: "off",
    spellcheck: "false",
    oninput() {
      query = field.value.trim().toLowerCase();
      showList();
    },
  });
  const search = h("label", { class: "quib-field help__search" }, icon("search"), field);
  const body = h("div", { class: "help" }, card(note("Loading…")));
  panel.append(section({ title: "Help" }, search, body));
  void loadFaq().then(showList);

  function showList(): void {
    keepingFocus(body, () => setChildren(body, ...listing(_faqEntries ?? [], query, showArticle)));
  }

  function goBack(): void {
    showList();
    body.querySelector(":focus")?.scrollIntoView({ block: "nearest" });
  }

  function showArticle(entry: FaqEntry): void {
    // The button has the key of the article's title, so going back puts the focus on that title.
    const back = textButton("← Back to Help", "ghost", { "data-key": entry.id, onclick: goBack });
    setChildren(body, back, card(article(entry)));
    back.focus();
  }
}

async function loadFaq(): Promise<FaqEntry[]> {
  _faqEntries ??= await fetchFaq().catch((error) => {
    console.warn("[settings] FAQ load failed", error);
    return [];
  });
  return _faqEntries;
}

/** Without a query the titles are grouped by section. With one, the matches form one list. */
function listing(entries: FaqEntry[], query: string, open: (entry: FaqEntry) => void): Node[] {
  const title = (entry: FaqEntry) =>
    button({ class: "help__title", "data-key": entry.id, onclick: () => open(entry) }, entry.title);

  if (entries.length === 0) return [card(note("No help articles available offline."))];
  if (query) {
    const matches = entries.filter((entry) => searchText(entry).includes(query)).map(title);
    return [matches.length > 0 ? card(...matches) : card(note(`No matches for “${query}”.`))];
  }
  return SECTIONS.flatMap(({ id, label }) => {
    const titles = entries.filter((entry) => entry.section === id).map(title);
    return titles.length > 0 ? [h("h3", { class: "quib-caption" }, label), card(...titles)] : [];
  });
}

function searchText({ title, tags, body }: FaqEntry): string {
  return `${title} ${tags.join(" ")} ${body}`.toLowerCase();
}

function article({ title, body }: FaqEntry): HTMLElement {
  const el = h("article", { class: "help__article" }, h("h2", {}, title));
  el.insertAdjacentHTML("beforeend", renderMarkdown(body));
  return el;
}
