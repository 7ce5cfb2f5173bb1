/**
 * Where the window draws beside the page: in a closed shadow tree of the page's
 * body, so that the page's scripts find nothing of it and its styles don't reach it.
 */

export interface SurfaceOptions {
  /** The window's ground, by the system's appearance. */
  background: { light: string; dark: string };
}

/**
 * Three rules in the sheet share this height: the border that pushes the page down, the bar
 * itself, and the limit on a menu's height. If they differed, the bar would cover the top of the
 * page or leave a gap. In a window 600px high, a menu grows to at most 600 - 28 - 8 = 564px and
 * then scrolls.
 */
const BAR_HEIGHT = "28px";

/** Draws `children` around the page as soon as it has a body. */
export function openSurface({ background }: SurfaceOptions, ...children: Node[]): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(stylesFor(background));
  // Returns false and changes nothing while there is no body, so it can be tried again. After a
  // success it must not run again, because a body takes only one shadow root and a second
  // attachShadow throws.
  const attach = () => {
    if (!document.body) return false;
    // In closed mode body.shadowRoot is null for this code too, so later code reaches the tree
    // through nodes it already holds, as the menu bar does with getRootNode.
    const root = document.body.attachShadow({ mode: "closed" });
    // Within this sheet :host is the body. The page's own rules for its body would win over plain
    // declarations there, hence the !important on the border and box-sizing.
    root.adoptedStyleSheets = [sheet];
    // A body with a shadow tree renders only that tree. The slot is where the page's own content
    // appears, including nodes added later; without it the page would be blank.
    root.append(...children, document.createElement("slot"));
    return true;
  };
  if (attach()) return;
  // Must stop after the first success, or the next change in the page would attach a second time
  // and throw.
  const observer = new MutationObserver(() => {
    if (attach()) observer.disconnect();
  });
  // Watches the document itself, since even the html element may not exist yet, and the whole
  // subtree, since the body is not a direct child of the document.
  observer.observe(document, { childList: true, subtree: true });
}

/** The page begins below the bar: its body keeps its height, with a border in it as high as the bar. */
const stylesFor = ({ light, dark }: SurfaceOptions["background"]) => `
@media screen {
  :host {
    --menu-bar-height: ${BAR_HEIGHT};
    border-top: ${BAR_HEIGHT} solid transparent !important;
    box-sizing: border-box !important;
  }
}
@media print {
  [role="menubar"] { display: none !important; }
}

[role="menubar"], dialog {
  --ground: light-dark(${light}, ${dark});
  --surface: light-dark(#FFFFFF, #292524);
  --text: light-dark(#1C1917, #E7E5E4);
  --quiet: light-dark(#78716C, #A8A29E);
  --line: light-dark(#0000001A, #FFFFFF1F);
  --chosen: light-dark(#00000012, #FFFFFF1A);
  --shadow: 0 8px 24px light-dark(#00000024, #00000080);
  color-scheme: light dark;
  color: var(--text);
  font: 13px/20px system-ui, sans-serif;
  letter-spacing: normal;
  text-align: start;
  cursor: default;
  user-select: none;
}
[hidden] { display: none !important; }

[role="menubar"] {
  position: fixed;
  inset: 0 0 auto;
  z-index: 2147483647;
  display: flex;
  box-sizing: border-box;
  height: ${BAR_HEIGHT};
  padding: 0 4px;
  align-items: center;
  background: var(--ground);
  border-bottom: 1px solid var(--line);
}
[role="menuitem"] {
  display: flex;
  justify-content: space-between;
  gap: 32px;
  padding: 1px 8px;
  border-radius: 4px;
  outline: none;
  white-space: nowrap;
}
[role="menuitem"]:is(:hover, :focus, [aria-expanded="true"]) { background: var(--chosen); }
[role="menu"] {
  position: absolute;
  top: calc(100% + 1px);
  box-sizing: border-box;
  min-width: 200px;
  max-height: calc(100vh - ${BAR_HEIGHT} - 8px);
  overflow: auto;
  padding: 4px;
  background: var(--surface);
  border: 1px solid var(--line);
  border-radius: 8px;
  box-shadow: var(--shadow);
}
[role="menu"] [role="menuitem"] { padding: 3px 12px; }
[role="menu"] [role="menuitem"]:hover:not(:focus) { background: none; }
[aria-disabled="true"] { color: var(--quiet); opacity: 0.7; }
[role="separator"] { margin: 4px 8px; border-top: 1px solid var(--line); }
kbd { color: var(--quiet); font: inherit; }

dialog {
  box-sizing: border-box;
  width: 400px;
  padding: 24px;
  background: var(--surface);
  border: 1px solid var(--line);
  border-radius: 12px;
  box-shadow: var(--shadow);
}
dialog::backdrop { background: #00000040; }
dialog h1 { margin: 0 0 8px; font-size: 15px; }
dialog p { margin: 0 0 20px; white-space: pre-line; overflow-wrap: anywhere; }
dialog footer { display: flex; gap: 8px; justify-content: flex-end; }
dialog form { flex: 1; }
dialog button, dialog input {
  box-sizing: border-box;
  padding: 5px 16px;
  font: inherit;
  color: inherit;
  background: var(--chosen);
  border: 1px solid var(--line);
  border-radius: 8px;
}
dialog input { width: 100%; padding: 5px 8px; background: none; }
dialog ul {
  height: 240px;
  margin: 0 0 16px;
  padding: 4px;
  overflow: auto;
  list-style: none;
  border: 1px solid var(--line);
  border-radius: 8px;
}
dialog li button { width: 100%; padding: 3px 8px; text-align: start; background: none; border: none; }
dialog li button:hover { background: var(--chosen); }
`;
