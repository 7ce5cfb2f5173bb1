/** Brings the page up: logging first, so that whatever fails afterwards leaves an entry. */

import "./next/js/boot-logging.ts";

const { boot } = await import("./next/js/shell.ts");
boot();
