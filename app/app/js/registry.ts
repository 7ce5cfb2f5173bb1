/**
 * The page's global namespace `Quib`, and what markup reaches by name: facades
 * through `Quib`, plain functions on the global scope, and the actions that
 * elements name in `data-action`. `validateRegistry` finds names that lead nowhere.
 */

declare global {
  /** Modules that add a member of their own declare it here too. */
  interface QuibNamespace {
    facades?: Record<string, object>;
    _registry?: Registered;
    /** Each facade is also a member under its own name. */
    [name: string]: unknown;
  }

  /** Made by whichever module touches it first: `globalThis.Quib ??= {}`. */
  var Quib: QuibNamespace | undefined;
}

/** The names that were registered, by facade or by group. */
interface Registered {
  facades: Record<string, string[]>;
  globals: Record<string, string[]>;
  actions: Record<string, string[]>;
}

/** Gets the click and the element that names the action. */
export type ActionHandler = (event: MouseEvent, element: HTMLElement) => void;

const EXPECTED_FACADES = [
  "Filters",
  "Training",
  "TrainingReview",
  "DetailEdit",
  "ExpenseSession",
  "FAQ",
  "Sections",
  "chat",
  "familyChat",
  "BatchEdit",
  "SearchReplace",
];

const EXPECTED_NAMESPACES = ["DataOps", "BankConnect"];

/** What an inline click handler may use without any registration. */
const ONCLICK_SAFE_NAMES = new Set([
  ...["if", "return", "void", "event", "this", "true", "false", "null"],
  ...["window", "document", "console", "navigator", "location", "history"],
  ...["setTimeout", "setInterval", "clearTimeout", "clearInterval", "parseInt", "parseFloat"],
  ...["JSON", "Math", "Date", "Array", "Object", "String", "Number", "Boolean"],
  ...["Promise", "Map", "Set", "alert", "confirm", "prompt", "fetch"],
]);

const ACTION_HANDLERS = new Map<string, ActionHandler>();

const globalScope = globalThis as unknown as Record<string, unknown>;

globalThis.Quib ??= {};
const members = globalThis.Quib;
members.facades ??= {};
members._registry ??= { facades: {}, globals: {}, actions: {} };
const { facades, _registry: registered } = members;

document.addEventListener("click", dispatchAction);

export function registerFacade(name: string, facade: object): void {
  if (!EXPECTED_FACADES.includes(name)) {
    console.warn(
      `[registry] Facade "${name}" registered but not in EXPECTED_FACADES manifest — add it to registry`,
    );
  }
  facades[name] = facade;
  members[name] = facade;
  registered.facades[name] = Object.keys(facade);
}

/** Puts every entry on the global scope under its own name. */
export function registerGlobals(namespace: string, entries: Record<string, unknown>): void {
  for (const [key, value] of Object.entries(entries)) {
    const existing = globalScope[key];
    if (value === undefined) {
      console.error(
        `[registry] "${key}" in namespace "${namespace}" is undefined — missing import?`,
      );
    }
    if (existing !== undefined && existing !== value) {
      console.warn(
        `[registry] "${key}" in namespace "${namespace}" overwrites existing window.${key}`,
      );
    }
    globalScope[key] = value;
  }
  registered.globals[namespace] = Object.keys(entries);
}

export function registerActions(namespace: string, handlers: Record<string, ActionHandler>): void {
  const names: string[] = [];
  for (const [action, handler] of Object.entries(handlers)) {
    const label = `[registry] Action "${action}" in namespace "${namespace}"`;
    if (typeof handler !== "function") {
      console.error(`${label} is not a function`);
      continue;
    }
    if (ACTION_HANDLERS.has(action)) console.warn(`${label} overwrites existing handler`);
    ACTION_HANDLERS.set(action, handler);
    names.push(action);
  }
  registered.actions[namespace] = names;
}

function dispatchAction(event: MouseEvent): void {
  const { target } = event;
  const element = target instanceof Element && target.closest<HTMLElement>("[data-action]");
  if (!element) return;
  const action = element.getAttribute("data-action") ?? "";
  const handler = ACTION_HANDLERS.get(action);
  if (handler) handler(event, element);
  else {
    console.error(
      `[registry] No handler for data-action="${action}" — register it with registerActions()`,
    );
  }
}

/** Reports every name that the page's markup or the rest of the page would look for in vain. */
export function validateRegistry(): string[] {
  const elements = [...document.querySelectorAll("[onclick]")];
  const errors = [
    ...missingFacades(elements.map(handlerText)),
    ...missingNamespaces(),
    ...elements.flatMap(unresolvedNames),
  ];
  if (errors.length === 0) {
    console.log(
      `[registry] ✓ All ${EXPECTED_FACADES.length} facades, ${EXPECTED_NAMESPACES.length} namespaces, ${elements.length} onclick handlers validated`,
    );
    return errors;
  }
  console.error(`[registry] ${errors.length} validation error(s):`);
  for (const error of errors) console.error(`  → ${error}`);
  if (["localhost", "127.0.0.1"].includes(location.hostname)) showDeveloperBanner(errors.length);
  return errors;
}

/** A build may leave out the tools that its markup does not mention. */
function missingFacades(handlers: string[]): string[] {
  return EXPECTED_FACADES.filter(
    (name) => !Object.hasOwn(facades, name) && handlers.some((text) => text.includes(name)),
  ).map((name) => `Missing facade: "${name}" declared in EXPECTED_FACADES but never registered`);
}

function missingNamespaces(): string[] {
  return EXPECTED_NAMESPACES.filter((name) => !(name in globalScope)).map(
    (name) => `Missing namespace: "${name}" declared in EXPECTED_NAMESPACES but not on window`,
  );
}

function unresolvedNames(element: Element): string[] {
  const text = handlerText(element);
  const where = `(element: <${element.tagName.toLowerCase()}> "${text.slice(0, 60)}")`;
  return rootNames(text)
    .filter((name) => !ONCLICK_SAFE_NAMES.has(name) && !(name in globalScope))
    .map((name) =>
      Object.hasOwn(members, name)
        ? `onclick references "${name}" without Quib. prefix — use "Quib.${name}" instead ${where}`
        : `onclick references "${name}" which is not on window or Quib ${where}`,
    );
}

/** The names a handler calls, or reaches into, that are not themselves members of something. */
function rootNames(text: string): string[] {
  const names = text.matchAll(/(?<![\w$.])[A-Za-z_$][\w$]*(?=\s*[.(])/g);
  return [...new Set(Array.from(names, ([name]) => name))];
}

function handlerText(element: Element): string {
  return element.getAttribute("onclick") ?? "";
}

function showDeveloperBanner(count: number): void {
  const banner = document.createElement("div");
  banner.textContent = `[registry] ${count} unresolved reference(s) — check console`;
  banner.style.cssText = `
    position: fixed; inset: 0 0 auto; z-index: var(--z-dev-banner);
    padding: 8px 16px; background: #d32f2f; color: white;
    font: 13px/1.4 system-ui, sans-serif; cursor: pointer;
  `;
  banner.addEventListener("click", () => banner.remove());
  document.body.append(banner);
}
