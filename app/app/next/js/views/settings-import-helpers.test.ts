/*
 * Checks how a folder is shown and labelled, with either kind of separator. The home folder
 * shortens to "~" only where a path component ends, so "/home/anna/notes" stays whole for the home
 * "/home/ann"; a path without components is labelled "Folder".
 */
import { expect, test } from "vitest";
import { formatRootPath, labelFromPath } from "./settings-import-helpers.ts";

test.each([
  [{ path: "/home/ann/notes" }, "/home/ann", "~/notes"],
  [{ path: "/home/ann" }, "/home/ann", "~"],
  [{ path: "/home/ann", glob: "Drive-*/quib" }, "/home/ann", "~/Drive-*/quib"],
  [{ path: "/home/anna/notes" }, "/home/ann", "/home/anna/notes"],
  [{ path: "C:\\Users\\ann\\notes" }, "C:\\Users\\ann", "~\\notes"],
  [{ path: "/data/notes" }, "", "/data/notes"],
  [undefined, "/home/ann", ""],
])("shows %j, with the home folder %j, as %j", (root, home, shown) => {
  expect(formatRootPath(root, home)).toBe(shown);
});

test.each([
  ["/home/ann/notes/", "notes"],
  ["C:\\Users\\ann\\Notes", "Notes"],
  ["/", "Folder"],
  ["", "Folder"],
])("labels the folder %j as %j", (path, label) => {
  expect(labelFromPath(path)).toBe(label);
});
