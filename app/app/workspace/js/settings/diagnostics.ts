/** The failures of background tasks, of the host's and the page's, for a report of a problem. */

import { isRecord, type ServiceErrorRecord } from "@quibra/common";
import { button, h, setChildren } from "#js/lib/dom.ts";
import { plural } from "#js/lib/text.ts";
import { serviceRunner } from "#js/service-runner.ts";
import { type DbIntegrityReport, runDbIntegrityScan } from "#js/store/db-health.ts";
import { getDB } from "#js/store.ts";
import { writeClipboard } from "../kit/clipboard.ts";
import { press } from "../kit/press.ts";

declare global {
  /** What "Copy" copies, also for the console. */
  var _quibServiceDiagnostics: Failures | undefined;
}

/** By their source and task. */
type Failures = Record<string, ServiceErrorRecord>;

const COPIED_MS = 2000;

export const serviceErrorsSummary = h("span", { id: "serviceErrorsSummary" }, "Loading…");
// The list scrolls, so the keyboard must be able to reach it.
export const serviceErrorsList = h("div", {
  id: "serviceErrorsList",
  class: "about__failures",
  role: "region",
  "aria-label": "Application errors",
  tabindex: 0,
  hidden: true,
});
export const copyDiagnosticsBtn = button(
  {
    id: "copyDiagnosticsBtn",
    class: "quib-btn",
    hidden: true,
    ...press("copyServiceDiagnostics"),
  },
  "Copy",
);

export async function loadServiceErrors(): Promise<void> {
  // Without an answer, the page's own failures are shown all the same.
  const ofHost = await globalThis.quib?.getServiceErrors?.().catch(() => undefined);
  const failures = {
    ...readFailures("main", ofHost),
    ...readFailures("renderer", serviceRunner.getErrors()),
  };
  globalThis._quibServiceDiagnostics = failures;

  const entries = Object.entries(failures);
  const hasAny = entries.length > 0;
  serviceErrorsSummary.textContent = hasAny
    ? `${plural(entries.length, "error")} — copy to include in bug report`
    : "No application errors";
  serviceErrorsSummary.classList.toggle("debit", hasAny);
  setChildren(serviceErrorsList, ...entries.map(describe));
  serviceErrorsList.hidden = !hasAny;
  copyDiagnosticsBtn.hidden = !hasAny;
}

export async function copyServiceDiagnostics(): Promise<void> {
  const text = JSON.stringify(globalThis._quibServiceDiagnostics ?? {}, null, 2);
  if (!(await writeClipboard(text))) return;
  copyDiagnosticsBtn.textContent = "Copied!";
  setTimeout(() => setChildren(copyDiagnosticsBtn, "Copy"), COPIED_MS);
}

/** For the console. */
export async function runIntegrityScan(options?: {
  sampleSize?: number;
}): Promise<DbIntegrityReport> {
  return runDbIntegrityScan(await getDB(), options);
}

/** Leaves out what is no record of a failure. */
function readFailures(source: string, stored: unknown): Failures {
  const entries = isRecord(stored) ? Object.entries(stored) : [];
  return Object.fromEntries(
    entries.flatMap(([taskId, record]) =>
      isFailure(record) ? [[`${source}:${taskId}`, record]] : [],
    ),
  );
}

function isFailure(record: unknown): record is ServiceErrorRecord {
  return (
    isRecord(record) && typeof record.message === "string" && typeof record.attempts === "number"
  );
}

function describe([key, { message, timestamp, attempts }]: [string, ServiceErrorRecord]): Node {
  const time = Date.parse(timestamp);
  const when = Number.isNaN(time) ? "?" : new Date(time).toLocaleString();
  return h(
    "div",
    {},
    h("b", {}, key),
    ` (${plural(attempts, "attempt")}, ${when})`,
    h("br"),
    message,
  );
}
