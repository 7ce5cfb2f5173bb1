/** The frame of a page, from one place. The other widgets are imported from their own modules. */

export { createMdViewer, renderMarkdown } from "./md-viewer/md-viewer.ts";
export { createSidebar, normalizeSection, parseShortcut } from "./sidebar.ts";
export { clampSize, createSplitter } from "./splitter.ts";
export { createTopBar, createTopBarButton, normalizeIsland } from "./top-bar.ts";
