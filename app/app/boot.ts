/** Brings the page up: logging first, so that whatever fails afterwards leaves an entry. */

import "./next/js/boot-logging.ts";

// Where there is no bridge, an element of that id would stand in for it: a note's heading, say.
globalThis.quib ??= undefined;

const { boot } = await import("./next/js/shell.ts");
boot();
