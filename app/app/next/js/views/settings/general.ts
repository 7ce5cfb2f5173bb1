/*
 * Builds one card of settings, in which each control starts with the stored value and hands a
 * change directly to a function of its own. There is no Save button, and no step that gathers the
 * values first. The values are read once, while the tab is being drawn, and nothing here
 * subscribes to later changes. A setting that is changed elsewhere therefore shows only when the
 * tab is drawn again.
 */
import {
  DATE_RANGES,
  readAutoUpdate,
  readDefaultDateRange,
  saveAutoUpdate,
  saveDefaultDateRange,
} from "#js/shared-prefs.ts";
import { card, rowSelect, rowToggle, section } from "#js/ui/settings-rows.ts";
import { applyPagerInfo, readNavPeek, readPagerInfo, saveNavPeek } from "../../appearance.ts";

export function renderGeneral(panel: HTMLElement): void {
  const rows = card(
    rowSelect({
      id: "settings-date-range",
      label: "Default date range",
      desc: "Date range shown when the app opens.",
      value: readDefaultDateRange(),
      options: DATE_RANGES,
      onChange: saveDefaultDateRange,
    }),
    rowToggle({
      id: "settings-nav-peek",
      label: "Auto-expand sidebar on hover",
      desc: "When the sidebar is collapsed, expand it as a floating overlay while your pointer is over it.",
      checked: readNavPeek(),
      onChange: saveNavPeek,
    }),
    rowToggle({
      id: "settings-pager-info",
      label: "Show pager details",
      desc: "Always show the “1–25 of N” text next to the page chevrons. Off by default — details appear on hover.",
      checked: readPagerInfo(),
      onChange: applyPagerInfo,
    }),
    rowToggle({
      id: "settings-auto-update",
      label: "Automatic updates",
      desc: "Download and install updates in the background.",
      checked: readAutoUpdate(),
      onChange: saveAutoUpdate,
    }),
  );
  panel.append(section({ title: "General" }, rows));
}
