/** Brings the workspace up: logging first, so that whatever fails afterwards leaves an entry. */

import "./workspace/js/logging.ts";

// Where there is no bridge, an element of that id would stand in for it.
globalThis.quib ??= undefined;

const { boot } = await import("./workspace/js/main.ts");
boot();
