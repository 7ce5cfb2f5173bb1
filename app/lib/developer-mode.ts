/** Developer mode: decided once, when the host starts. */

import { hostname } from "node:os";
import { DEVELOPER_HOSTS } from "@quibra/common/build-settings";

const DEFAULT_DEBUG_PORT = 5302;

/** The developer API's port, or undefined outside developer mode. */
export function findDebugPort(argv = process.argv, env = process.env): number | undefined {
  const isDeveloper =
    argv.includes("--dev") || env.QUIBRA_DEBUG === "1" || DEVELOPER_HOSTS.includes(hostname());
  if (!isDeveloper) return undefined;
  return Number.parseInt(env.QUIB_DESKTOP_DEBUG_PORT ?? "", 10) || DEFAULT_DEBUG_PORT;
}
