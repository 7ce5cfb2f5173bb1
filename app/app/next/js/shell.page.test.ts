import { beforeEach, expect, test, vi } from "vitest";
import { setState, state } from "./app-state.ts";
import { getLastForView } from "./search-history.ts";
import { boot, mountView, refreshCurrentView } from "./shell.ts";

const text = (selector: string) => document.querySelector(selector)?.textContent;
const marked = () => text('#nav-mount [aria-current="page"]');

document.body.innerHTML = `
  <div id="nav-mount"></div>
  <div id="top-mount"></div>
  <main id="main"></main>`;
location.hash = "#/settings";
boot();

beforeEach(async () => {
  location.hash = "#/home";
  await expect.poll(() => state.view).toBe("home");
});

test("mounts the view that the address names", async () => {
  location.hash = "#/review";
  await expect.poll(() => text("#crumb-text")).toBe("Review");
  expect(marked()).toBe("Review");
  expect(text("#main")).toContain("Review");
  expect(document.querySelectorAll("#main > *")).toHaveLength(1);
});

test("the dovets address leads to their tab in Documents", async () => {
  location.hash = "#/dovets";
  await expect.poll(() => location.hash).toBe("#/documents?intent=dovets");
  await expect.poll(() => text("#crumb-text")).toBe("Documents");
});

test("a search stays with its view: kept through a refresh, remembered when the user leaves", () => {
  mountView("transactions");
  setState({ filters: ["coffee"] });
  refreshCurrentView();
  expect(state.filters).toEqual(["coffee"]);
  mountView("home");
  expect(state.filters).toEqual([]);
  expect(getLastForView("transactions")).toBe("coffee");
});

test("an unknown view leaves the current one", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  mountView("reports");
  expect(warn).toHaveBeenCalledWith("[shell] unknown view", "reports");
  expect(state.view).toBe("home");
});
