/*
 * Checks how the router reads the fragment into a view with parameters, and when it reports a
 * route. One router on the page's real address serves all the tests. The table reads it before
 * start is called; from the second test on, its hashchange listener stays in place.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createRouter, type Route } from "./router.ts";

const onChange = vi.fn<(route: Route) => void>();
const router = createRouter({ routes: ["home", "transactions", "family"], onChange });

// replaceState raises no hashchange, so this reset reports nothing.
beforeEach(() => {
  history.replaceState(null, "", "#");
  onChange.mockClear();
});

// In the sixth fragment the later "a" wins, and a second "=" or "?" cuts off what follows, so
// "a=2=3" gives "2" and "d=4" is lost.
test.each<[fragment: string, view: string, params: Record<string, string>]>([
  ["", "home", {}],
  ["#/", "home", {}],
  ["#transactions", "transactions", {}],
  ["#/Transactions", "home", {}],
  [
    "#/transactions?cat=Food%20%26%20Dining&sub=",
    "transactions",
    { cat: "Food & Dining", sub: "" },
  ],
  ["#/transactions?a=1&b&=skipped&a=2=3&c=x+y?d=4", "transactions", { a: "2", b: "", c: "x+y" }],
  ["#/transactions?cat=100%&sub=%E0%A4%A", "transactions", { cat: "100%", sub: "%E0%A4%A" }],
  ["#family/a%2Fb", "family", {}],
  ["#/family/t1/m2?from=push", "family", { from: "push" }],
  ["#nowhere/family?cat=Food", "home", { cat: "Food" }],
])("reads the fragment %j", (fragment, view, params) => {
  history.replaceState(null, "", fragment || "#");
  expect(router.current()).toEqual({ view, params });
});

test("reports the present route at the start, then every change, whoever makes it", async () => {
  location.hash = "#/transactions?cat=Food";
  router.start();
  expect(onChange.mock.calls).toEqual([[{ view: "transactions", params: { cat: "Food" } }]]);

  // Without its parameter this is another route, so it arrives as a change of the address.
  router.go("transactions");
  await expect.poll(() => onChange).toHaveBeenLastCalledWith({ view: "transactions", params: {} });
  expect(location.hash).toBe("#/transactions");

  // The address stays the same, so no hashchange would come; go calls onChange itself before it
  // returns.
  onChange.mockClear();
  router.go("transactions");
  expect(onChange.mock.calls).toEqual([[{ view: "transactions", params: {} }]]);

  location.hash = "#family/t1";
  await expect.poll(() => onChange).toHaveBeenLastCalledWith({ view: "family", params: {} });
  expect(location.hash).toBe("#family/t1");
});

// Escaping keys and values keeps their own "&", "=" and "?" from splitting the pairs.
test("parameters come back as they were given", () => {
  const params = { "a=b": "x&y=z?", q: "50% über + #1/2", empty: "" };
  router.go("transactions", params);
  expect(router.current()).toEqual({ view: "transactions", params });
});
