import { getDeviceId } from "../store/device-id.ts";

/** Returns the identity that the relay sees. It names this install, not a person. */
export async function getAppUserId(): Promise<string> {
  return `anon-${getDeviceId()}`;
}
