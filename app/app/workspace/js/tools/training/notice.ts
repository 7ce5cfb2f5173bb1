import { h } from "#js/lib/dom.ts";
import { isSetUp } from "#js/outside-services.ts";

/** Returns the paragraph that tells what a training screen sends, or that it sends nothing. */
export function noticeOf(whatIsSent: string): HTMLElement {
  const text = isSetUp("training")
    ? `${whatIsSent} Other people’s names, dates and amounts inside a description can remain, so please read it first.`
    : "Training is not set up in this build. Nothing is sent.";
  return h("p", { class: "trn-notice" }, text);
}
