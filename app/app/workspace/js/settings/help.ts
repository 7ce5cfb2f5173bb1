/** The help centre: lists, searches and shows the articles that ship with the application. */

import { type FaqEntry, fetchFaq, SECTIONS } from "#js/faq.ts";
import { button, h, setChildren } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { isBlank } from "#js/lib/text.ts";
import { textButton } from "#js/ui/controls.ts";
import { named } from "#js/ui/icon-btn.ts";
import { card, note } from "#js/ui/settings-rows.ts";
import type { CommandAction } from "../model/commands.ts";
import { renderMarkdown } from "./help-markdown.ts";
import { _buildIndex, type HelpIndex, searchHelp } from "./help-search.ts";

declare global {
  /** A build may set it. Otherwise the page's head has the version. */
  var APP_VERSION: string | undefined;
}

type Rating = "up" | "down";

/** Absent until the first load has ended, and empty if that failed. */
let articles: FaqEntry[] | undefined;
/**
 * Replaced together with the articles, since the ids in it are looked up among them.
 */
let wordIndex: HelpIndex = new Map();
/**
 * Stays set after the load has ended, so later activations reuse it without another request.
 */
let loading: Promise<void> | undefined;
/** The work that the last switch to the Help tab has started. */
let activation: Promise<void> | undefined;
/**
 * Held apart from the view, so that showList can run the same search again after an article was
 * read.
 */
let currentQuery = "";
/**
 * Remains set when the list returns, because _backToList uses it to find the title to focus.
 */
let shown: FaqEntry | undefined;
/** They are neither stored nor sent. */
const ratings = new Map<string, Rating>();

const faqSearchInput = h("input", {
  id: "faqSearchInput",
  class: "faq-search-input",
  type: "search",
  placeholder: "Search help…",
  "aria-label": "Search help",
  autocomplete: "off",
  spellcheck: "false",
  oninput: () => _onSearch(faqSearchInput.value),
});
const faqSearchBar = h(
  "div",
  { id: "faqSearchBar", class: "faq-search-bar quib-field" },
  icon("search"),
  faqSearchInput,
);
/**
 * Starts as expanded because the search bar starts visible. _toggleSearch changes both together.
 */
const searchToggle = button(
  {
    class: "faq-search-toggle quib-icon-btn",
    "aria-expanded": "true",
    "aria-controls": "faqSearchBar",
    ...named("Search help"),
    onclick: _toggleSearch,
  },
  icon("search"),
);
const faqListContent = h("div", { id: "faqListContent" });
const faqListView = h(
  "div",
  { id: "faqListView" },
  h("div", { class: "faq-header settings__heading" }, h("h2", {}, "Help"), searchToggle),
  faqSearchBar,
  faqListContent,
);
const backBtn = textButton("← Back to Help", "ghost", { onclick: _backToList });
backBtn.classList.add("faq-back-btn");
const faqDetailContent = h("article", { id: "faqDetailContent", class: "settings__card" });
const faqDetailView = h("div", { id: "faqDetailView", hidden: true }, backBtn, faqDetailContent);

/**
 * One of the two views is hidden at a time. showList and showArticle do the switching, and both
 * views stay in the page.
 */
export const helpCentre = [faqListView, faqDetailView];

/** The dialog that shows the help. It says so itself, because it imports this module. */
let dialog: { open(tab: string): void; close(): void } | undefined;

/**
 * Has to run before FAQ.open can bring up the dialog. Until then, opening and closing it do
 * nothing.
 */
export function setHelpDialog(settings: typeof dialog): void {
  dialog = settings;
}

export const FAQ = {
  open,
  // Looks up the dialog at the time of the call, as it is not yet set when this object is built.
  close: () => dialog?.close(),
  search,
  getCommandActions,
  _activate,
  _onSearch,
  _openEntry,
  _backToList,
  _rate,
  _toggleSearch,
};

/** Opens the settings at the help, and there the article or, without a known one, the list. */
async function open(id?: string): Promise<void> {
  dialog?.open("help");
  // An activation ends by clearing the search and showing the list. Without this wait, that would
  // cover the article just opened, and on first use there would be no articles to look in.
  await activation;
  const entry = articles?.find((each) => each.id === id);
  if (entry) {
    showArticle(entry);
    return;
  }
  showList();
  faqSearchInput.focus();
}

/** Called whenever the Help tab is shown. */
function _activate(): Promise<void> {
  activation = load().then(() => {
    // Must come before showList, which renders whatever query is current.
    clearSearch();
    showList();
  });
  return activation;
}

/** All who ask while the file loads share one request. */
function load(): Promise<void> {
  // The promise is stored before anything is awaited, so a second caller finds it even while the
  // request is running.
  loading ??= fetchFaq()
    .catch((error) => {
      console.error("[FAQ] Failed to load index.json:", error);
      // An empty list stands in for a failed load, so the promise still resolves and the list can
      // say that there are no articles.
      return [];
    })
    .then((loaded) => {
      articles = loaded;
      wordIndex = _buildIndex(loaded);
    });
  return loading;
}

/**
 * The defaults are read at each call, so a search uses the index of the latest load. Before the
 * first load has ended, it finds nothing.
 */
function search(query: string, entries = articles, index = wordIndex): FaqEntry[] {
  return entries ? searchHelp(query, entries, index) : [];
}

/**
 * Empty until the articles are loaded. The order is that of the articles, and those whose section
 * is not listed are included.
 */
function getCommandActions(): CommandAction[] {
  return (articles ?? []).map(({ id, title }) => ({
    id: `faq_${id}`,
    label: title,
    icon: "help-circle",
    group: "Help",
    action: () => open(id),
  }));
}

function _onSearch(query: string): void {
  currentQuery = query;
  // A blank query passes undefined, which makes _renderList fall back to all articles. An empty
  // result is passed as it is and leads to "No results."
  _renderList(isBlank(query) ? undefined : search(query));
}

function _openEntry(id: string): void {
  const entry = articles?.find((each) => each.id === id);
  if (entry) showArticle(entry);
}

function _backToList(): void {
  showList();
  // Read after showList, which has just built new buttons; the one that opened the article no
  // longer exists. If the article is not in the list, the search field takes the focus.
  const titles = [...faqListContent.querySelectorAll<HTMLElement>("button")];
  const left = titles.find(({ dataset }) => dataset.key === shown?.id);
  (left ?? faqSearchInput).focus();
}

function _toggleSearch(): void {
  faqSearchBar.hidden = !faqSearchBar.hidden;
  searchToggle.ariaExpanded = String(!faqSearchBar.hidden);
  if (!faqSearchBar.hidden) {
    faqSearchInput.focus();
    return;
  }
  // Hiding the bar ends the search, so no filter stays in force unseen. Setting the field's value
  // from code fires no input event, hence the explicit render.
  clearSearch();
  _renderList();
}

/** Of two articles with the same title, the first gets the rating. */
function _rate(direction: Rating): void {
  const rated = articles?.find(({ title }) => title === shown?.title);
  if (!rated) return;
  ratings.set(rated.id, direction);
  markRating(direction);
}

function clearSearch(): void {
  currentQuery = "";
  faqSearchInput.value = "";
}

function showList(): void {
  faqListView.hidden = false;
  faqDetailView.hidden = true;
  // Going through _onSearch keeps a search in force when the reader returns from an article.
  _onSearch(currentQuery);
}

function showArticle(entry: FaqEntry): void {
  shown = entry;
  faqListView.hidden = true;
  faqDetailView.hidden = false;
  _renderDetail(entry);
  // Comes after the view is made visible, as a hidden button cannot take the focus.
  backBtn.focus();
}

/** Without a list, all articles are shown. They stand by section, also as the results of a search. */
function _renderList(list = articles ?? []): void {
  const version = runningVersion();
  const titleOf = ({ id, title, version_added }: FaqEntry) => {
    // Without a known version nothing is marked, not even an article whose own version is empty.
    // With "2.0.0", only articles added in exactly "2.0.0" are.
    const isNew = version !== "" && version_added === version;
    return button(
      { class: "faq-entry-btn", "data-key": id, onclick: () => _openEntry(id) },
      h("span", {}, title),
      isNew && h("span", { class: "faq-new-badge settings__tag" }, "New"),
    );
  };
  // Filtering keeps the order of the list, so search results stay ranked within their section,
  // though not across sections. Sections without a match lose their heading too.
  const sections = SECTIONS.flatMap(({ id, label }) => {
    const titles = list.filter(({ section }) => section === id).map(titleOf);
    if (titles.length === 0) return [];
    return [h("h3", { class: "faq-section-header quib-caption" }, label), card(...titles)];
  });
  // Tells a search without matches from a help centre that has no articles at all.
  const nothing = articles?.length ? "No results." : "No help articles found.";
  setChildren(faqListContent, ...(sections.length > 0 ? sections : [card(note(nothing))]));
}

function _renderDetail({ id, title, body }: FaqEntry): void {
  const text = h("div", { class: "faq-detail-body" });
  // Inserted as markup, which relies on renderMarkdown escaping the article's text. The title
  // below is passed as a plain child instead.
  text.insertAdjacentHTML("beforeend", renderMarkdown(body));
  const answer = (face: string, name: string, direction: Rating) =>
    button(
      {
        class: "faq-feedback-btn",
        "data-rating": direction,
        ...named(name),
        onclick: () => _rate(direction),
      },
      face,
    );
  setChildren(
    faqDetailContent,
    h("h2", { class: "faq-detail-title" }, title),
    text,
    h(
      "div",
      { class: "faq-feedback", role: "group", "aria-label": "Was this helpful?" },
      h("span", {}, "Was this helpful?"),
      answer("👍", "Yes", "up"),
      answer("👎", "No", "down"),
    ),
  );
  // Has to follow setChildren, since it looks for the answer buttons inside the content just
  // placed.
  markRating(ratings.get(id));
}

/**
 * Visits both buttons each time, so changing from 👍 to 👎 also clears the first. Undefined clears
 * both.
 */
function markRating(rating: Rating | undefined): void {
  for (const each of faqDetailContent.querySelectorAll<HTMLElement>("[data-rating]")) {
    const isGiven = each.dataset.rating === rating;
    each.classList.toggle("active", isGiven);
    each.ariaPressed = String(isGiven);
  }
}

function runningVersion(): string {
  const meta = document.querySelector<HTMLMetaElement>('meta[name="app-version"]');
  // An empty APP_VERSION also falls through to the page's head. If that has none either, the
  // result is an empty string.
  return globalThis.APP_VERSION || meta?.content || "";
}
