/*
 * Registers facades, globals and actions in a real page, then clicks elements or runs the
 * validation and reads what was reported. Console output is caught in `printed`, so every test can
 * compare it word for word. The hooks reset only that list, the spies and the body: registered
 * names stay on the window from test to test. The test that expects `DataOps` and `BankConnect` to
 * be missing must therefore run before the last one, which registers them.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { registerFacade } from "./facades.ts";
import { registerActions, registerGlobals, validateRegistry } from "./registry.ts";

const printed: string[] = [];

beforeEach(() => {
  printed.length = 0;
  for (const level of ["log", "warn", "error"] as const) {
    vi.spyOn(console, level).mockImplementation((text) => void printed.push(`${level}: ${text}`));
  }
});

afterEach(() => {
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

test("a click runs the action of the nearest marked element, or reports that there is none", () => {
  // "constructor" is a name that plain objects inherit, so it shows that only registered handlers
  // count as found.
  document.body.innerHTML = `
    <div data-action="outer">
      <button data-action="save"><b>Save</b></button>
      <button data-action="constructor">Other</button>
    </div>`;
  const [save, other] = document.querySelectorAll("button");
  const onSave = vi.fn();
  // The outer handler fails the test if the click on the inner button reaches it too.
  registerActions("test", { save: onSave, outer: () => expect.unreachable() });

  save?.querySelector("b")?.click();
  // The handler receives the marked button, not the `<b>` that was clicked.
  expect(onSave.mock.calls).toEqual([[expect.any(MouseEvent), save]]);
  expect(printed).toEqual([]);

  other?.click();
  expect(printed).toEqual([
    'error: [registry] No handler for data-action="constructor" — register it with registerActions()',
  ]);
});

test("reports what is registered wrongly or twice, and keeps a record of the names", () => {
  const reports = { open: () => {}, close: () => {} };
  const first = () => {};
  const second = () => {};
  registerFacade("Reports", reports);
  registerGlobals("tools", { openTool: first, lostTool: undefined });
  // Registering the same function again gives no warning; a different one under that name, as in
  // the next line, does.
  registerGlobals("tools", { openTool: first });
  registerGlobals("more", { openTool: second });
  registerActions("tools", { print: first, broken: "text" as unknown as () => void });
  registerActions("more", { print: second });

  expect(printed).toEqual([
    'warn: [registry] Facade "Reports" registered but not in EXPECTED_FACADES manifest — add it to registry',
    'error: [registry] "lostTool" in namespace "tools" is undefined — missing import?',
    'warn: [registry] "openTool" in namespace "more" overwrites existing window.openTool',
    'error: [registry] Action "broken" in namespace "tools" is not a function',
    'warn: [registry] Action "print" in namespace "more" overwrites existing handler',
  ]);
  expect([globalThis.Quib?.Reports, globalThis.Quib?.facades?.Reports]).toEqual([reports, reports]);
  expect(globalThis).toMatchObject({ openTool: second, lostTool: undefined });
  // Rejected entries such as `lostTool` and `broken` leave no name here, while an overwritten name
  // stays listed under both namespaces.
  expect(globalThis.Quib?._registry).toMatchObject({
    facades: { Reports: ["open", "close"] },
    globals: { tools: ["openTool"], more: ["openTool"] },
    actions: { tools: ["print"], more: ["print"] },
  });
});

test("finds the names in click handlers that lead nowhere", () => {
  // 101 characters long (9 + 30 × 3 + 2), so the report has to cut it to 60.
  const long = `vanished(${"1, ".repeat(30)}2)`;
  // The first handler is correct and must give no error, and neither may `event`, `if` or `this`.
  // `FAQ` stands twice in the second handler but is reported once.
  document.body.innerHTML = `
    <button onclick="event.stopPropagation(); Quib.FAQ.open()"></button>
    <a onclick="if (this.checked) FAQ.open(); FAQ . close()"></a>
    <button onclick="${long}"></button>
    <button onclick="Quib.familyChat.open()"></button>`;
  registerFacade("FAQ", { open: () => {} });
  const errors = [
    'Missing facade: "familyChat" declared in EXPECTED_FACADES but never registered',
    'Missing namespace: "DataOps" declared in EXPECTED_NAMESPACES but not on window',
    'Missing namespace: "BankConnect" declared in EXPECTED_NAMESPACES but not on window',
    'onclick references "FAQ" without Quib. prefix — use "Quib.FAQ" instead (element: <a> "if (this.checked) FAQ.open(); FAQ . close()")',
    `onclick references "vanished" which is not on window or Quib (element: <button> "${long.slice(0, 60)}")`,
  ];

  expect(validateRegistry()).toEqual(errors);
  expect(printed).toEqual([
    "error: [registry] 5 validation error(s):",
    ...errors.map((error) => `error:   → ${error}`),
  ]);
  const banner = document.body.lastElementChild as HTMLElement;
  expect(banner.textContent).toBe("[registry] 5 unresolved reference(s) — check console");
  // A click on the banner removes it from the page.
  banner.click();
  expect(banner.isConnected).toBe(false);
});

test("says so when every name resolves", () => {
  document.body.innerHTML = `<button onclick="openBank()"></button>`;
  registerGlobals("bank", { DataOps: {}, BankConnect: {}, openBank: () => {} });
  // `familyChat` is not reported this time, as no handler on the page names it.
  expect(validateRegistry()).toEqual([]);
  expect(printed).toEqual([
    "log: [registry] ✓ All 11 facades, 2 namespaces, 1 onclick handlers validated",
  ]);
  // Only the button is left in the body: without errors no banner is added.
  expect(document.body.children).toHaveLength(1);
});
