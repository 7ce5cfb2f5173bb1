/*
 * These tests check when toasts leave the page, using fake timers for the exact delays and real
 * ones for the fade and the click.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { showToast } from "./toast.ts";

const toasts = () => [...document.querySelectorAll<HTMLElement>(".quib-toast")];
const texts = () => toasts().map((toast) => toast.textContent);

afterEach(() => {
  vi.useRealTimers();
  // The stack stays in the body when its toasts are gone, so each test removes it.
  document.getElementById("quib-toast-stack")?.remove();
});

test("each toast goes after its own time, and one without a time stays", () => {
  vi.useFakeTimers();
  showToast("usual");
  showToast("<b>short</b>", { duration: 1000 });
  const lasting = showToast("lasting", { duration: 0 });
  expect(texts()).toEqual(["usual", "<b>short</b>", "lasting"]);
  // By now the short toast has gone, at 1000 + 200 ms. The usual one starts to fade at 3500 and is
  // removed at 3700, which the next 201 ms reach.
  vi.advanceTimersByTime(3499);
  expect(texts()).toEqual(["usual", "lasting"]);
  vi.advanceTimersByTime(201);
  expect(texts()).toEqual(["lasting"]);
  lasting?.dismiss();
  lasting?.dismiss();
  vi.advanceTimersByTime(200);
  expect(texts()).toEqual([]);
});

test("fades in below the menu bar, keeps long words inside, and goes at a click", async () => {
  document.body.style.setProperty("--menu-bar-height", "28px");
  globalThis.Quib?.showToast?.("x".repeat(300), { type: "error", duration: 0 });
  const toast = toasts()[0] as HTMLElement;
  expect(getComputedStyle(toast).opacity).toBe("0");
  await expect.poll(() => getComputedStyle(toast).opacity).toBe("1");
  // The top is the default 16px plus the menu bar's 28px.
  expect(toast.getBoundingClientRect()).toMatchObject({ top: 44, width: 360 });
  expect(toast.scrollWidth).toBeLessThan(360);
  await page.getByRole("alert").click();
  await expect.poll(texts).toEqual([]);
});
