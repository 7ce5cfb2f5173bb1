/*
 * Feeds made-up host figures to the device tier and real viewport widths to the mobile layout. The
 * tier is read back from the root element's classes and from local storage, the layout from return
 * values and callbacks.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { refreshDeviceTier, watchLayout } from "./device.ts";

const { classList } = document.documentElement;

// Four processors are enough for "regular" even with 4 GB. The 16.04 checks the rounding to one
// decimal, since 16 is what gets stored.
test.each([
  ["xl", 16.04, 8],
  ["regular", 16, 4],
  ["regular", 4, 4],
  ["small", 4, 2],
])("the tier is %s with %d GB and %d processors", async (tier, totalMemGb, cpuCount) => {
  const systemInfo = async () => ({ totalMemGb, cpuCount, platform: "linux" });
  vi.stubGlobal("quib", { systemInfo });
  onTestFinished(() => void vi.unstubAllGlobals());
  await refreshDeviceTier();
  expect([...classList].filter((name) => name.startsWith("device-tier"))).toEqual([
    `device-tier-${tier}`,
  ]);
  const stored = JSON.parse(localStorage.getItem("quib_device_tier") ?? "");
  expect(stored).toMatchObject({ tier, memGb: Math.round(totalMemGb * 10) / 10, cpuCount });
});

test("the mobile layout follows the width, unless the page is the desktop's or asks for it", async () => {
  onTestFinished(() => page.viewport(1000, 700));
  const onChange = vi.fn();
  expect(watchLayout(onChange, { hostname: "quibra.example", search: "" })).toBe(false);
  expect(watchLayout(vi.fn(), { hostname: "localhost", search: "?mobile" })).toBe(false);
  expect(watchLayout(vi.fn(), { hostname: "quibra.example", search: "?mobile" })).toBe(true);
  await page.viewport(768, 700);
  await expect.poll(() => onChange.mock.calls).toEqual([[true]]);
  // The limit is inclusive: 768 pixels still count as mobile, and 769 do not.
  await page.viewport(769, 700);
  await expect.poll(() => onChange.mock.calls).toEqual([[true], [false]]);
});
