/** Hands addresses, files and notices to the system's own programs. */

import { execFile, spawn } from "node:child_process";
import { dirname } from "node:path";
import { pathToFileURL } from "node:url";

const EXTERNAL_SCHEMES = ["http:", "https:", "mailto:"];

/** Opens a web or mail address; any other text is dropped. */
export function openExternal(url: string): void {
  if (!URL.canParse(url)) return;
  const { protocol, href } = new URL(url);
  if (EXTERNAL_SCHEMES.includes(protocol)) openWithSystem(href);
}

/** Shows a file or folder, selected where the file manager can do that. */
export function showItemInFolder(path: string): void {
  if (process.platform === "darwin") run("open", ["-R", path]);
  else if (process.platform === "win32") run("explorer.exe", [`/select,${path}`]);
  else {
    const call = [
      "--session",
      "--dest=org.freedesktop.FileManager1",
      "--type=method_call",
      "--print-reply",
      "/org/freedesktop/FileManager1",
      "org.freedesktop.FileManager1.ShowItems",
      // A comma would end the list's entry.
      `array:string:${pathToFileURL(path).href.replaceAll(",", "%2C")}`,
      "string:",
    ];
    execFile("dbus-send", call, (error) => {
      if (error) openWithSystem(dirname(path));
    });
  }
}

/** Windows shows notices only for installed programs, so there it does nothing. */
export function notify(title: string, text: string): void {
  if (process.platform === "darwin") run("osascript", ["-e", MAC_NOTICE, title, text]);
  else if (process.platform !== "win32")
    run("notify-send", ["--app-name=Quibra", "--", title, text]);
}

const MAC_NOTICE = `on run argv
  display notification (item 2 of argv) with title (item 1 of argv)
end run`;

function openWithSystem(target: string): void {
  if (process.platform === "darwin") run("open", [target]);
  else if (process.platform === "win32")
    run("rundll32.exe", ["url.dll,FileProtocolHandler", target]);
  else run("xdg-open", [target]);
}

/** The program outlives the application; that it can't be started is nobody's concern here. */
function run(program: string, args: string[]): void {
  const child = spawn(program, args, { detached: true, stdio: "ignore" });
  child.on("error", () => {});
  child.unref();
}
