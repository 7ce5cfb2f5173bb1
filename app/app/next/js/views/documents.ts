/** The Documents page: the tabs All, Notes and Dovets. The route's `intent` chooses among them. */

import { attempt } from "#js/lib/attempt.ts";
import { button, h } from "#js/lib/dom.ts";
import { hasFocusWithin, moveFocus } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { createFilterState } from "#js/table/filter-state.ts";
import type { ViewContext, ViewHandle } from "../view.ts";
import style from "./documents/documents.css?inline";
import { createDocumentsListView, type DocumentsList } from "./documents/list.ts";
import { buildDims, DOC_INTENTS, KNOWN_INTENTS } from "./documents/rows.ts";
import * as dovetsPage from "./dovets.ts";

export interface DocumentsPage extends ViewHandle {
  /** Applies a route's `intent` to the mounted page. */
  onParams(params: ViewContext["params"]): void;
}

type TabId = (typeof VISIBLE_TABS)[number]["id"];

interface Destination {
  tab: TabId;
  chip?: string;
  /** An intent to filter by from the start. */
  filter?: string;
}

const VISIBLE_TABS = [
  { id: "all", label: "All", icon: "inbox" },
  { id: "note", label: "Notes", icon: "sticky-note" },
  { id: "dovets", label: "Dovets", icon: "check-square" },
] as const;

/** A route can ask for these intents, although they have no tab. */
const FILTERABLE_HIDDEN_INTENTS = ["kb", "spec", "doc", "imported"];

/** Choosing a tab remounts the page. This hands the focus from the old tabs to the new ones. */
let tabsHadFocus = false;

export function mount(host: HTMLElement, ctx: ViewContext): DocumentsPage {
  addStyleOnce("documents-styles-v1", style);
  let activeTab: TabId = "all";
  let docs: DocumentsList | undefined;
  let dovets: ViewHandle | undefined;
  let isMounted = true;

  const tabs = VISIBLE_TABS.map(({ id, label, icon: glyph }) =>
    button({ role: "tab", "data-tab": id, onclick: () => activate(id) }, icon(glyph), label),
  );
  const tabRow = h(
    "div",
    {
      class: "documents__tabs",
      role: "tablist",
      "aria-label": "Documents",
      onkeydown: (event) => moveFocus(event, tabs, "row"),
    },
    ...tabs,
  );
  const body = h("div", { class: "documents__body", role: "tabpanel" });
  host.append(h("div", { class: "documents" }, tabRow, body));
  drawIcons(tabRow);
  show(resolveFromUrl(ctx.params));
  if (tabsHadFocus) tabs.find((tab) => tab.tabIndex === 0)?.focus();

  function show(destination: Destination): void {
    markTab(destination.tab);
    unmountBody();
    if (destination.tab === "dovets") dovets = dovetsPage.mount(body, { ...ctx, embedded: true });
    else docs = mountDocs(body, destination);
  }

  function markTab(id: TabId): void {
    activeTab = id;
    for (const tab of tabs) {
      const isActive = tab.dataset.tab === id;
      tab.ariaSelected = String(isActive);
      tab.tabIndex = isActive ? 0 : -1;
      if (isActive) body.ariaLabel = tab.textContent;
    }
  }

  function activate(id: TabId): void {
    if (id === activeTab) return;
    markTab(id);
    ctx.navigate("documents", id === "all" ? {} : { intent: id });
    // If the address already named this tab, the shell has mounted a new page by now.
    if (!isMounted) return;
    if (docs && id !== "dovets") docs.setChip(id);
    else show({ tab: id, chip: id });
  }

  function unmountBody(): void {
    attempt(() => docs?.destroy());
    attempt(() => dovets?.unmount?.());
    docs = undefined;
    dovets = undefined;
    body.replaceChildren();
  }

  return {
    // No file changes a dovet, so that tab has nothing to reload.
    reload: () => docs?.reload(),
    onParams(params) {
      const destination = resolveFromUrl(params);
      if (destination.tab !== activeTab || activeTab === "all") show(destination);
    },
    unmount() {
      isMounted = false;
      tabsHadFocus = hasFocusWithin(tabRow);
      queueMicrotask(() => {
        tabsHadFocus = false;
      });
      unmountBody();
    },
  };
}

function resolveFromUrl({ intent = "" }: ViewContext["params"]): Destination {
  if (intent === "dovets") return { tab: intent };
  if (intent === "note") return { tab: intent, chip: intent };
  if (intent === "untagged") return { tab: "all", chip: intent };
  return { tab: "all", filter: FILTERABLE_HIDDEN_INTENTS.find((each) => each === intent) };
}

function mountDocs(body: HTMLElement, { chip, filter }: Destination): DocumentsList {
  const filterState = createFilterState({ dims: buildDims() });
  if (filter) filterState.add({ dim: "intent", op: "eq", value: filter });
  return createDocumentsListView(body, {
    intentChips: DOC_INTENTS,
    initialChipId: chip,
    filterState,
    knownIntents: new Set(KNOWN_INTENTS),
  });
}
