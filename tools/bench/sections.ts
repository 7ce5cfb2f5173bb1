/** The workspace's Home, Accounts and Bills over ten years of a household, which are loaded already. */

import { boot } from "../../app/app/workspace/js/main.ts";
import { setSection } from "../../app/app/workspace/js/state/sections.ts";
import { state } from "../../app/app/workspace/js/state/state.ts";
import "../kit/page-look.ts";
import "../../app/app/workspace/css/workspace.css";
import type { Figure } from "./figure.ts";
import { READING_ALL } from "./reading-all.ts";
import { atRest, painted, time } from "./time.ts";

export const figures: Figure[] = [
  opening("home", ".hw-row"),
  opening("accounts", ".bs-row"),
  opening("bills", ".bills-row"),
];

/** Measures until a row of the section has been painted. */
function opening(section: string, row: string): Figure {
  return {
    work: `sections: open ${section} over 100,000 loaded rows`,
    async measure() {
      localStorage.setItem("quib.section", "transactions");
      boot();
      while (!state._appReady) await painted();
      await atRest();
      return time(async () => {
        setSection(section);
        do await painted();
        while (!document.querySelector(row));
      });
    },
    yardstick: READING_ALL,
    goal: 0.3,
    store: "household",
  };
}
