/** The Privacy tab: four switches, and presets that set all of them. */

import { button, classes, h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { capitalized } from "#js/lib/text.ts";
import {
  DEMO_FLAGS,
  DEMO_PRESET,
  detectPreset,
  PRIVACY_KEYS,
  PRIVACY_TEXTS,
  type PrivacyKey,
  type PrivacyPresets,
  readPrivacy,
  saveDemoPrivacy,
  savePrivacy,
} from "#js/shared-prefs.ts";
import { card, rowToggle, section } from "#js/ui/settings-rows.ts";
import { DataOps } from "../data-ops/data-ops.ts";
import { press } from "../kit/press.ts";

// biome-ignore format: reads as a table
const PRIVACY_PRESETS: PrivacyPresets = [
  { id: "strict", flags: { icloudSync: false, bankConnect: false, crashReports: false, analytics: false } },
  { id: "balanced", flags: { icloudSync: false, bankConnect: false, crashReports: true, analytics: false } },
  { id: "relaxed", flags: { icloudSync: true, bankConnect: true, crashReports: true, analytics: true } },
];

/**
 * The Record type demands an id for every privacy key, so a new key does not compile until it is
 * listed here.
 */
const SWITCH_IDS: Record<PrivacyKey, string> = {
  icloudSync: "settingsIcloudSync",
  bankConnect: "settingsBankConnectToggle",
  crashReports: "settingsCrashReports",
  analytics: "settingsAnalytics",
};

export const settingsPrivacy = h("div", { id: "settingsPrivacy" });

/** Also stores the preset that the four switches amount to. */
export function renderPrivacy(): void {
  const { isDemo } = DataOps;
  // Stores before readPrivacy is called, so that the switches show the state just saved. The empty
  // object names no flag to change.
  if (isDemo) saveDemoPrivacy();
  else savePrivacy({}, PRIVACY_PRESETS);
  const flags = readPrivacy();
  // Derived from the flags outside the demo: crash reports alone amount to balanced, while crash
  // reports with analytics fit none of the three presets.
  const preset = isDemo ? DEMO_PRESET : detectPreset(flags, PRIVACY_PRESETS);
  // In the demo only the switches of the flags in DEMO_FLAGS are locked, whereas the preset
  // buttons all are.
  const switches = PRIVACY_KEYS.map((key) =>
    rowToggle({
      id: SWITCH_IDS[key],
      ...PRIVACY_TEXTS[key],
      checked: flags[key],
      disabled: isDemo && key in DEMO_FLAGS,
      onChange: (on) => savePrivacyToggle(key, on),
    }),
  );
  // Outside the demo, the condition at its place in the card gives false instead of this note.
  const note = h(
    "p",
    { id: "demoPrivacyNote", class: "settings__note" },
    "Privacy is set to Relaxed in the demo version.",
  );
  // Each save redraws the tab and so replaces the very control that was used, which would
  // otherwise lose the focus.
  keepingFocus(settingsPrivacy, () =>
    setChildren(
      settingsPrivacy,
      section(
        { title: "Privacy & Security" },
        card(presetRow(preset, isDemo), isDemo && note, ...switches),
      ),
    ),
  );
}

/**
 * Redraws the whole tab, because one switch can change the preset too: turning off analytics under
 * relaxed leaves a mix that is no preset.
 */
export function savePrivacyToggle(key: PrivacyKey, checked: boolean): void {
  savePrivacy({ [key]: checked }, PRIVACY_PRESETS);
  renderPrivacy();
}

/** An unknown name changes nothing. */
export function applyPrivacyPreset(name: string): void {
  const preset = PRIVACY_PRESETS.find(({ id }) => id === name);
  if (!preset) return;
  // A preset names all four flags, so nothing of the former choice remains.
  savePrivacy(preset.flags, PRIVACY_PRESETS);
  renderPrivacy();
}

/**
 * Marks the button whose id equals the active preset. For "custom" no button matches, and the
 * label at the end becomes visible instead.
 */
function presetRow(active: string, disabled: boolean): HTMLElement {
  const buttons = PRIVACY_PRESETS.map(({ id }) =>
    button(
      {
        class: classes("settings-preset-btn", id === active && "active"),
        "data-key": id,
        "data-preset": id,
        "aria-pressed": String(id === active),
        disabled,
        ...press("applyPrivacyPreset", id),
      },
      capitalized(id),
    ),
  );
  const custom = { id: "presetCustomLabel", class: "settings__tag", hidden: active !== "custom" };
  return h(
    "div",
    { class: "settings__row settings__presets settings-presets", role: "group" },
    h("span", { class: "settings__label" }, "Preset"),
    h("div", { class: "quib-segments" }, ...buttons),
    h("span", custom, "Custom"),
  );
}
