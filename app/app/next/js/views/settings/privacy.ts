/*
 * Shows the privacy flags as switches below a row of presets, each of which sets all the flags at
 * once. The tab keeps no record of the chosen preset: which one is active is worked out from the
 * flags at each drawing. Switches and presets share one `save`, which stores the change and then
 * draws the tab again.
 */
import { button, h } from "#js/lib/dom.ts";
import { capitalized } from "#js/lib/text.ts";
import {
  detectPreset,
  PRIVACY_KEYS,
  PRIVACY_TEXTS,
  type PrivacyFlags,
  type PrivacyPresets,
  readPrivacy,
  savePrivacy,
} from "#js/shared-prefs.ts";
import { card, rowToggle, section } from "#js/ui/settings-rows.ts";

// biome-ignore format: reads as a table
const PRIVACY_PRESETS: PrivacyPresets = [
  { id: "strict", flags: { icloudSync: false, bankConnect: false, crashReports: false, analytics: false } },
  { id: "balanced", flags: { icloudSync: true, bankConnect: false, crashReports: true, analytics: false } },
  { id: "relaxed", flags: { icloudSync: true, bankConnect: true, crashReports: true, analytics: true } },
];

export function renderPrivacy(panel: HTMLElement, rerender: () => void): void {
  const flags = readPrivacy();
  // The new drawing is needed because each kind of control affects the other: a preset can move
  // several switches, and a switch can change which preset is active.
  const save = (changes: Partial<PrivacyFlags>) => {
    savePrivacy(changes, PRIVACY_PRESETS);
    rerender();
  };
  const switches = PRIVACY_KEYS.map((key) =>
    rowToggle({
      id: `settings-${key}`,
      ...PRIVACY_TEXTS[key],
      checked: flags[key],
      onChange: (on) => save({ [key]: on }),
    }),
  );
  const presets = presetRow(detectPreset(flags, PRIVACY_PRESETS), save);
  const intro = "All telemetry is opt-in. Quib never sees your transactions.";
  panel.append(section({ title: "Privacy & Security", intro }, card(presets, ...switches)));
}

/**
 * `active` is the id of a preset or "custom". With "custom" no button is pressed and the tag
 * appears. Turning on crash reports alone in "strict", for example, gives flags that equal none of
 * the three presets.
 */
function presetRow(active: string, onPick: (flags: PrivacyFlags) => void): HTMLElement {
  const buttons = PRIVACY_PRESETS.map(({ id, flags }) =>
    button(
      { "data-key": id, "aria-pressed": String(id === active), onclick: () => onPick(flags) },
      capitalized(id),
    ),
  );
  return h(
    "div",
    { class: "settings__row settings__presets", role: "group", "aria-label": "Preset" },
    h("span", { class: "settings__label" }, "Preset"),
    h("div", { class: "quib-segments" }, ...buttons),
    active === "custom" && h("span", { class: "settings__tag" }, "Custom"),
  );
}
