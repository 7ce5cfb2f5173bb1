/** Reports a failed migration of the database to the server that the page came from, once. */

import { serviceRunner } from "#js/service-runner.ts";
import { consumePendingMigrationFailure } from "#js/store/migrations.ts";
import { appVersion } from "./app-version.ts";

const ADDRESS = "/api/migration-failure";

export async function _reportMigrationFailureIfQueued(): Promise<void> {
  const failure = consumePendingMigrationFailure();
  if (!failure) return;
  // Built once, outside the attempt, so that every retry sends the same report.
  const report = {
    platform: platform(),
    app_version: appVersion(),
    from_version: failure.fromVersion,
    to_version: failure.toVersion,
    error: failure.error,
  };
  await serviceRunner.run(
    "migration-failure-report",
    async () => {
      const response = await fetch(ADDRESS, {
        method: "POST",
        headers: { "Content-Type": "application/json" },
        body: JSON.stringify(report),
      });
      // `fetch` also resolves for an error status. Without this throw, the runner would take a
      // refusal for a success and not retry.
      if (!response.ok) throw new Error(`migration-failure report HTTP ${response.status}`);
    },
    { retry: true, silent: true },
  );
}

/**
 * The names differ from those in `analytics.ts`, which sends "electron" and "iphone" for the same
 * checks.
 */
function platform(): string {
  if (globalThis.quib) return "mac";
  return /iPhone|iPad/.test(navigator.userAgent) ? "ios" : "web";
}
