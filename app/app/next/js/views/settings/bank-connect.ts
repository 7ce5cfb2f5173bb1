/*
 * Fills the tab with two fixed notes in one card, one on where connections are managed for now and
 * one on how that place is opened, without reading or saving anything.
 */
import { card, note, section } from "#js/ui/settings-rows.ts";

export function renderBankConnect(panel: HTMLElement): void {
  const intro = "Connect your bank for automatic imports via Plaid.";
  const text =
    "Bank Connect management lands here once the Plaid integration ports to the next-shell. Until then, manage connections from the legacy shell or import CSV / OFX files via the Import page.";
  const whereNow =
    "The legacy shell is the workspace. It opens when Quibra is started with --workspace.";
  panel.append(section({ title: "Bank Connect", intro }, card(note(text), note(whereNow))));
}
