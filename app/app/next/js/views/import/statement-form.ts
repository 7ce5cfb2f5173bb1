/** The statement that is loaded in the Import view: its account, what was read of it, its first rows. */

import { messageOf } from "@quibra/common";
import { parseOnly } from "#js/import/import-text.ts";
import { h } from "#js/lib/dom.ts";
import { withoutExtension } from "#js/lib/text.ts";
import type { ParseResult } from "#js/parser/parser.ts";
import { labelled } from "#js/ui/controls.ts";
import { formatAmount } from "../_shared/txn-list/format.ts";
import { createMessageLine } from "./message-line.ts";
import { captionedTable, cells } from "./table.ts";

export interface StatementForm {
  el: HTMLElement;
  /** Forgets the file before at once: its rows must never be stored under this one's name. */
  begin(fileName: string, account: string): void;
  /** The text of the file that has begun. */
  show(text: string): void;
  fail(error: unknown): void;
  reset(): void;
  isOpen(): boolean;
  /** Nothing while there is no text to import. */
  read(): { text: string; account: string } | undefined;
}

const PREVIEW_ROWS = 10;
const LONGEST_MERCHANT = 80;

export function createStatementForm(): StatementForm {
  // An empty `text` means that there is nothing to import. The name is kept for `read`, in case
  // the account field is left blank.
  let file = { name: "", text: "" };

  const account = h("input", { class: "quib-field", placeholder: "e.g. Chase Checking" });
  const summary = createMessageLine("import__summary");
  const preview = h("div", { class: "import__preview", hidden: true });
  const accountBlock = h(
    "div",
    { class: "import__account" },
    labelled("Account name", account),
    summary.el,
  );
  const el = h("section", { class: "import__card", hidden: true }, accountBlock, preview);

  function begin(name: string, accountName: string): void {
    file = { name, text: "" };
    account.value = accountName;
    el.hidden = false;
    preview.hidden = true;
    summary.say("Parsing…");
  }

  function fail(error: unknown): void {
    summary.fail(`Parse failed: ${messageOf(error)}`);
  }

  function render({ format, transactions, droppedRows }: ParseResult): void {
    const facts = [format, `${transactions.length} transactions`];
    if (droppedRows.length > 0) facts.push(`${droppedRows.length} dropped`);
    summary.say(...facts.map((fact) => h("span", { class: "quib-chip" }, fact)));

    // The cuts are for show only, as `read` hands out the whole text and not these rows. Twelve
    // transactions give the title "Preview (first 10 of 12)", and three give "first 3 of 3".
    const rows = transactions.slice(0, PREVIEW_ROWS).map(({ date, raw, amount }) => {
      return h("tr", {}, ...cells(date, raw.slice(0, LONGEST_MERCHANT), formatAmount(amount)));
    });
    const title = `Preview (first ${rows.length} of ${transactions.length})`;
    preview.replaceChildren(...captionedTable([title], ["Date", "Merchant", "Amount"], rows));
    preview.hidden = rows.length === 0;
  }

  return {
    el,
    begin,
    fail,
    show(text) {
      // Kept before parsing, because the import starts from this text and not from the parsed
      // result.
      file.text = text;
      try {
        // Uses the account as it stands at loading. A name typed later counts only through `read`.
        render(parseOnly(text, account.value));
      } catch (error) {
        fail(error);
      }
    },
    reset() {
      // `begin` clears the file and the preview but also opens the form and writes "Parsing…", so
      // the next two lines must come after it to undo that.
      begin("", "");
      summary.say();
      el.hidden = true;
    },
    // The element's visibility is the only record of whether the form is open, so hiding it in
    // another way would change what the view takes for busy.
    isOpen: () => !el.hidden,
    read() {
      // " Joint " becomes "Joint". A blank field with visa.csv gives "visa", and "Import" is left
      // for a file whose name yields nothing. An empty file counts as no text, so nothing is
      // returned for it.
      const name = account.value.trim() || withoutExtension(file.name) || "Import";
      return file.text ? { text: file.text, account: name } : undefined;
    },
  };
}
