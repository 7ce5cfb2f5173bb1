/**
 * The outside services that a release can set up, by its settings in `build-settings.ts`. The public
 * sources set up none of them.
 */

import {
  MIXPANEL_TOKEN,
  MIXPANEL_URL,
  PLAID_LINK_SCRIPT_URL,
  PLAID_URL,
  PLAID_WORKER_URL,
  TRAINING_URL,
  UPDATE_FEED,
} from "@quibra/common/build-settings";
import { attempt } from "./lib/attempt.ts";

interface OutsideService {
  /** How messages call it. */
  name: string;
  /** Quibra's requests go to the first. The service uses the others itself. */
  addresses: readonly [string, ...string[]];
  token?: string;
}

export type ServiceName = "analytics" | "bankConnect" | "training" | "updates";

const SERVICES: Record<ServiceName, OutsideService> = {
  analytics: { name: "Analytics", addresses: [MIXPANEL_URL], token: MIXPANEL_TOKEN },
  bankConnect: {
    name: "Bank Connect",
    addresses: [PLAID_WORKER_URL, PLAID_URL, PLAID_LINK_SCRIPT_URL],
  },
  training: { name: "Training", addresses: [TRAINING_URL] },
  updates: { name: "Updates", addresses: [UPDATE_FEED] },
};

/** Returns whether this build has the service: whether all of its settings are filled in. */
export function isSetUp(service: ServiceName): boolean {
  const { addresses, token } = SERVICES[service];
  return token !== "" && addresses.every(hostOf);
}

/**
 * Returns the address that paths are appended to. Throws "… is not configured" if this build does not
 * have the service, so call it before anything is stored or counted for a request.
 */
export function addressOf(service: ServiceName): string {
  const { name, addresses } = SERVICES[service];
  if (!isSetUp(service)) throw new Error(`${name} is not configured`);
  return addresses[0];
}

/** Returns the host names of all services. Their subdomains belong to them too. */
export function serviceHosts(): string[] {
  const hosts = Object.values(SERVICES).flatMap(({ addresses }) => addresses.map(hostOf));
  return hosts.filter((host) => host !== "");
}

/** Returns "" for an address that must not be used. */
function hostOf(address: string): string {
  const url = attempt(() => new URL(address));
  const isSafe = url?.protocol === "https:" || (url?.protocol === "http:" && isHere(url.hostname));
  return isSafe ? url.hostname : "";
}

function isHere(hostname: string): boolean {
  return /^(127\.0\.0\.1|\[::1\]|(.+\.)?localhost)$/.test(hostname);
}
