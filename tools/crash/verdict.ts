/** Decides whether anything was lost or doubled in a round. */

import type { Sight, Work } from "./works.ts";

export interface Findings {
  work: Work;
  before: Sight;
  /** What the work leaves when nothing disturbs it. */
  after: Sight;
  /** What the application held when it was started again. */
  found: Sight;
  /** What it then held when the edit was undone, if it could be. */
  undone: Sight | undefined;
  /** What it held when the work was done again. */
  again: Sight;
  /** Whether the page had said that the work was done before it was killed. */
  reportedDone: boolean;
  /** Whether the question had reached the relay. */
  wasAsked: boolean;
  /** Whether the application said that it had restored its safety copy. */
  recovered: boolean;
}

export function judge(findings: Findings): { survived: boolean; verdict: string } {
  const { work, before, after, found, undone, again } = findings;
  const isBefore = found.fingerprint === before.fingerprint;
  const isAfter = found.fingerprint === after.fingerprint;
  const faults = [
    !isBefore && !isAfter && `${found.rows} rows, of neither state`,
    isBefore && findings.reportedDone && "what was reported as done is lost",
    isBefore && findings.wasAsked && found.cutOff === 0 && "the question is lost",
    isBefore && work === "family" && "the family's records are missing",
    isAfter && found.undoable !== after.undoable && "the edit cannot be undone",
    undone && undone.fingerprint !== before.fingerprint && "undoing it leaves wrong rows",
    found.leftovers && "the safety copy is still there",
    again.fingerprint !== after.fingerprint && `done again, it leaves ${again.rows} wrong rows`,
  ].filter(Boolean);
  const state = [
    isBefore ? "as before" : "as after",
    findings.recovered && "by the recovery",
    undone && "and undone",
    found.cutOff > 0 && "with a part of the answer",
  ].filter(Boolean);
  const survived = faults.length === 0;
  return { survived, verdict: survived ? state.join(", ") : `FAILED: ${faults.join("; ")}` };
}
