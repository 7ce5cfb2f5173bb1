/** The application menu's description; the desktop draws it. */

import type { Menu } from "./desktop/types.ts";

export function buildMenuTemplate(platform: NodeJS.Platform): Menu[] {
  const isMac = platform === "darwin";
  return [
    { label: "File", items: [{ role: isMac ? "close" : "quit" }] },
    {
      label: "Edit",
      items: [{ role: "cut" }, { role: "copy" }, { role: "paste" }, { role: "selectAll" }],
    },
    {
      label: "View",
      items: [
        { role: "toggleDevTools" },
        { type: "separator" },
        { role: "resetZoom" },
        { role: "zoomIn" },
        { role: "zoomOut" },
        { type: "separator" },
        { role: "toggleFullScreen" },
      ],
    },
    { label: "Help", items: [{ role: "about" }] },
  ];
}
