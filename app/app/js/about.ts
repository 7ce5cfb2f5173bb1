/** What both front ends tell of the product: a description, and its pages on the website. */

import { OWNERSHIP_NOTICE, WEBSITE } from "@quibra/common/build-settings";
import { h } from "./lib/dom.ts";

const DESCRIPTION =
  "Import bank CSVs, classify transactions with AI, and track your spending — all on your device. No bank credentials, no cloud storage, no tracking. Your financial data never leaves your device.";

const LINKS = [
  ["Website", ""],
  ["Privacy Policy", "/privacy"],
  ["Terms of Service", "/terms"],
  ["Contact Support", "/support"],
] as const;

export function aboutProduct(): HTMLElement {
  const links = LINKS.map(([label, path]) => websiteLink(label, path));
  return h(
    "div",
    { class: "about__block settings__desc" },
    h("p", {}, DESCRIPTION),
    OWNERSHIP_NOTICE !== "" && h("p", {}, OWNERSHIP_NOTICE),
    WEBSITE !== "" && h("p", { class: "about__links" }, ...links),
  );
}

/** Call it only where there is a `WEBSITE`. */
export function websiteLink(label: string, path: string): HTMLElement {
  return h("a", { href: WEBSITE + path, target: "_blank", rel: "noopener" }, label);
}
