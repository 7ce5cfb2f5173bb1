/** Apple's client library for CloudKit: what is used of it, and how it is loaded. */

import { CLOUDKIT_LIBRARY, CLOUDKIT_LIBRARY_DIGEST } from "@quibra/common/build-settings";
import { h } from "../lib/dom.ts";
import type { CKRecord } from "./records.ts";

export type Environment = "production" | "development";

interface CKError {
  ckErrorCode?: string;
  reason?: string;
  serverRecord?: CKRecord;
}

/**
 * A promise that resolves does not mean success: failures of single records arrive in `errors`
 * with `hasErrors` set, so look there before using `records`.
 */
export interface CKResponse {
  hasErrors?: boolean;
  errors?: CKError[];
  records?: CKRecord[];
}

interface QueryResponse extends CKResponse {
  moreComing?: boolean;
  /**
   * Handed to the next `performQuery`, it continues the query where this answer stopped.
   */
  continuationMarker?: string;
}

interface ChangesResponse extends CKResponse {
  deletedRecords?: { recordName: string }[];
  /**
   * Passed to the next `fetchRecordChanges`, it limits the answer to what changed after this one.
   */
  syncToken?: string;
  moreComing?: boolean;
}

export interface Database {
  performQuery(query: { recordType: string; continuationMarker?: string }): Promise<QueryResponse>;
  fetchRecordChanges(type: string, from: { syncToken?: string }): Promise<ChangesResponse>;
  saveRecords(records: CKRecord[]): Promise<CKResponse>;
}

export interface Container {
  privateCloudDatabase: Database;
  setUpAuth(): Promise<unknown>;
  fetchCurrentUserIdentity(): Promise<unknown>;
  signOut(): Promise<unknown>;
}

export interface Library {
  configure(setup: {
    containers: {
      containerIdentifier: string;
      apiTokenAuth: { apiToken: string; persist: boolean };
      environment: Environment;
    }[];
  }): unknown;
  getDefaultContainer(): Container;
}

declare global {
  var CloudKit: Library | undefined;
}

export const NOT_SET_UP = "CloudKit is not configured";

/** The digest must match, because the library would run beside the user's records. */
export function loadLibrary(): Promise<Library> {
  // A throw in here rejects the promise, so a missing setup reaches callers as a rejection, not as
  // an exception.
  return new Promise((resolve, reject) => {
    if (CLOUDKIT_LIBRARY === "" || CLOUDKIT_LIBRARY_DIGEST === "") throw new Error(NOT_SET_UP);
    // The browser can check the digest of a script from another origin only if it is fetched with
    // CORS, hence `crossorigin`. On a mismatch it fires "error" and runs nothing.
    const script = h("script", {
      src: CLOUDKIT_LIBRARY,
      integrity: CLOUDKIT_LIBRARY_DIGEST,
      crossorigin: "anonymous",
    });
    const fail = () => reject(new Error("Failed to load CloudKit JS SDK"));
    // "load" also fires for a script that threw while running, so the global decides.
    script.addEventListener("load", () =>
      globalThis.CloudKit ? resolve(globalThis.CloudKit) : fail(),
    );
    script.addEventListener("error", fail);
    document.head.append(script);
  });
}
