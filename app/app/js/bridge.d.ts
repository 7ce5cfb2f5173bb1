import type { Quib as Bridge } from "@quibra/common";

declare global {
  /** The host's services. Absent in the web build, so each member is tested for before its use. */
  var quib: Bridge | undefined;
}
