/** The system's dialogs. */

import { execFile } from "node:child_process";
import { existsSync, mkdirSync, readdirSync, statSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join, resolve } from "node:path";
import type { Frame } from "./frame.ts";
import type { PageTarget } from "./page-target.ts";
import type { ChooseFolderOptions, MessageOptions, OpenFilesOptions } from "./types.ts";

/** The browser's own dialog; it adds the choice of all files by itself. */
export async function openFiles(
  { devTools }: PageTarget,
  frame: Frame,
  { filters, multiple }: OpenFilesOptions,
): Promise<string[]> {
  const endings = filters.flatMap(({ extensions }) => extensions.map((name) => `.${name}`));
  const objectId = await frame.callForObject("chooseFiles", endings.join(), multiple);
  const { result } = await devTools.send("Runtime.getProperties", {
    objectId,
    ownProperties: true,
  });
  const files = result.flatMap(({ value }) => (value?.className === "File" ? [value] : []));
  return Promise.all(
    files.map(async (file) => {
      const { path } = await devTools.send("DOM.getFileInfo", { objectId: file.objectId ?? "" });
      return path;
    }),
  );
}

/**
 * The browser's dialog for folders reads all that lies in them, asks whether to
 * upload it, and does not tell an empty folder from none. macOS and Windows bring
 * a program that shows the system's; elsewhere the window has a plain one of its own.
 */
export async function chooseFolder(
  frame: Frame,
  { title, defaultPath = homedir() }: ChooseFolderOptions,
): Promise<string | undefined> {
  const start = existsSync(defaultPath) ? resolve(defaultPath) : homedir();
  if (process.platform === "darwin") {
    return asPath(await run("osascript", ["-e", MAC_FOLDER, title, start]));
  }
  if (process.platform === "win32") {
    const args = ["-NoProfile", "-STA", "-Command", WINDOWS_FOLDER];
    return asPath(await run("powershell.exe", args, { DIALOG_TITLE: title, DIALOG_FOLDER: start }));
  }
  return browseFolders(frame, title, start);
}

/** Shown by the system, so that it needs no window. */
export async function showMacMessage(options: MessageOptions): Promise<void> {
  const { title, message, detail, button } = options;
  await run("osascript", ["-e", MAC_MESSAGE, title, `${message}\n\n${detail}`, button]);
}

const MAC_MESSAGE = `on run argv
  set {heading, explanation, answer} to argv
  display dialog explanation with title heading buttons {answer} default button 1 with icon caution
end run`;

const MAC_FOLDER = `on run argv
  set {heading, start} to argv
  POSIX path of (choose folder with prompt heading default location (POSIX file start))
end run`;

const WINDOWS_FOLDER = `
  Add-Type -AssemblyName System.Windows.Forms
  [Console]::OutputEncoding = [Text.Encoding]::UTF8
  $dialog = New-Object System.Windows.Forms.FolderBrowserDialog
  $dialog.Description = $env:DIALOG_TITLE
  $dialog.SelectedPath = $env:DIALOG_FOLDER
  if ($dialog.ShowDialog() -eq "OK") { $dialog.SelectedPath }`;

/** What the program printed; nothing when the user cancelled. */
function run(program: string, args: string[], env = {}): Promise<string> {
  return new Promise((done) => {
    execFile(program, args, { env: { ...process.env, ...env } }, (_, output) => done(output));
  });
}

function asPath(output: string): string | undefined {
  const path = output.replace(/\r?\n$/, "");
  return path ? resolve(path) : undefined;
}

async function browseFolders(
  frame: Frame,
  title: string,
  start: string,
): Promise<string | undefined> {
  let path = start;
  for (;;) {
    const step = await frame.call("askFolder", { title, path, folders: foldersIn(path) });
    if (step.type === "cancel") return undefined;
    if (step.type === "choose") return path;
    const next = resolve(path, step.name);
    if (step.type === "open" || makeFolder(next)) path = next;
  }
}

function foldersIn(path: string): string[] {
  const up = dirname(path) === path ? [] : [".."];
  try {
    const names = readdirSync(path).filter((name) => !name.startsWith("."));
    const isFolder = (name: string) =>
      statSync(join(path, name), { throwIfNoEntry: false })?.isDirectory();
    return [...up, ...names.filter(isFolder).sort((a, b) => a.localeCompare(b))];
  } catch {
    // The user may not look into it.
    return up;
  }
}

function makeFolder(path: string): boolean {
  try {
    mkdirSync(path, { recursive: true });
    return true;
  } catch {
    return false;
  }
}
