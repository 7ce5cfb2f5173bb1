/** Which section is shown, and the history of those that were visited since the page was loaded. */

import { createEmitter } from "#js/lib/emitter.ts";
import { prefKeys, readPref, writePref } from "#js/lib/prefs.ts";
import { registerFacade } from "#js/registry.ts";

const LABELS = {
  home: "Home",
  accounts: "Accounts",
  transactions: "Transactions",
  bills: "Bills",
} as const;

export type SectionName = keyof typeof LABELS;

export interface NavState {
  canBack: boolean;
  canForward: boolean;
}

type SectionListener = (next: SectionName, previous: SectionName) => void;

export const SECTION_NAMES = Object.keys(LABELS) as readonly SectionName[];

const KEY = "quib.section";

const listeners = createEmitter<{
  section: Parameters<SectionListener>;
  nav: [state: NavState];
}>("sections", "listener threw");

const backList: SectionName[] = [];
const forwardList: SectionName[] = [];
let current: SectionName | undefined;
/** What the user has asked for while the page was still loading. */
let awaited: SectionName | undefined;

/**
 * Shows the section of the last visit, and Home to a new user. It is neither stored nor a step of
 * the history, and no listener hears of it. Until then, `setSection` only notes its section.
 */
export function initSections(): void {
  current = firstSection();
  showSection(current);
  registerFacade("Sections", {
    setSection,
    getSection,
    onSectionChange,
    getSectionLabel,
    onNavChange,
    getNavState,
    navBack,
    navForward,
  });
  if (awaited) setSection(awaited);
  awaited = undefined;
}

/** Shows that section while the page is still loading, so that no other one appears first. */
export function showFirstSection(): void {
  showSection(firstSection());
}

/** Shows the section without making it the current one. */
export function showSection(name: SectionName): void {
  const containers = ":is(section, .section-container)[data-section]";
  for (const section of document.querySelectorAll<HTMLElement>(containers)) {
    section.classList.toggle("section-active", section.dataset.section === name);
  }
  document.body.dataset.section = name;
  for (const rail of document.querySelectorAll<HTMLElement>(".rail-btn[data-section-target]")) {
    const isCurrent = rail.classList.toggle("active", rail.dataset.sectionTarget === name);
    rail.ariaCurrent = isCurrent ? "page" : "false";
  }
}

/** Returns undefined before `initSections`. */
export function getSection(): SectionName | undefined {
  return current;
}

export function setSection(name: string): void {
  if (!isSection(name)) {
    console.warn(`[sections] setSection("${name}") — not in VALID set`);
    return;
  }
  if (!current) awaited = name;
  else if (name !== current) {
    backList.push(current);
    forwardList.length = 0;
    activate(name, current);
  }
}

/** Returns a function that removes the listener. */
export function onSectionChange(listener: SectionListener): () => void {
  return listeners.on("section", listener);
}

/** Returns "" for a name that is no section's. */
export function getSectionLabel(name: string | undefined): string {
  return isSection(name) ? LABELS[name] : "";
}

/** Returns a function that removes the listener. */
export function onNavChange(listener: (state: NavState) => void): () => void {
  return listeners.on("nav", listener);
}

export function getNavState(): NavState {
  return { canBack: backList.length > 0, canForward: forwardList.length > 0 };
}

export function navBack(): void {
  step(backList, forwardList);
}

export function navForward(): void {
  step(forwardList, backList);
}

function firstSection(): SectionName {
  const stored = readPref(KEY);
  const isKnownUser = prefKeys().some((key) => key !== KEY && key.startsWith("quib."));
  return isSection(stored) ? stored : isKnownUser ? "transactions" : "home";
}

function step(from: SectionName[], to: SectionName[]): void {
  const name = current && from.pop();
  if (!current || !name) return;
  to.push(current);
  activate(name, current);
}

function activate(name: SectionName, previous: SectionName): void {
  current = name;
  showSection(name);
  writePref(KEY, name);
  listeners.emit("section", name, previous);
  listeners.emit("nav", getNavState());
}

function isSection(name: string | undefined): name is SectionName {
  return name !== undefined && Object.hasOwn(LABELS, name);
}
