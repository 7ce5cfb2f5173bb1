/** Re-exports the widgets that frame a page. Import the others from their own modules. */

export { createMdViewer, renderMarkdown } from "./md-viewer/md-viewer.ts";
export { createSidebar, normalizeSection, parseShortcut } from "./sidebar.ts";
export { clampSize, createSplitter } from "./splitter.ts";
export { createTopBar, createTopBarButton, normalizeIsland } from "./top-bar.ts";
