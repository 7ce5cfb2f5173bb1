/*
 * Tests wrongImportsIn with source text passed in as strings, so the modules named here needn't
 * exist. The first table checks the rules between folders: it tries each pair of file and
 * specifier as a value import and as a type import, which tells the three verdicts apart. The
 * second keeps to one rule, under which only types are allowed, and varies how the import is
 * written. A change to the layers therefore shows in the first table, and a change to the patterns
 * that read imports mainly in the second.
 */
import { expect, test } from "vitest";
import { wrongImportsIn } from "./check-imports.ts";

/**
 * Paths start at the project's root and use forward slashes, as the layers' patterns expect.
 */
const JS = "app/app/js";
const NEXT = "app/app/next/js";
const WORKSPACE = "app/app/workspace/js";

/**
 * "allowed" passes both kinds of import, "types only" just the type import, and "forbidden"
 * neither.
 */
type Verdict = "allowed" | "types only" | "forbidden";

// Specifiers are resolved before they are judged. From the ui folder, "#js/lib/../store.ts"
// becomes app/app/js/store.ts and is refused, although its text begins like a path in lib, which
// ui may import.
test.each<[file: string, specifier: string, verdict: Verdict]>([
  ["packages/sieve/src/a.ts", "@quibra/common", "allowed"],
  ["packages/sieve/src/a.ts", "#js/lib/days.ts", "forbidden"],

  ["app/main.ts", "./desktop/index.ts", "allowed"],
  ["app/web/a.ts", "../host.ts", "allowed"],
  ["app/lib/a.ts", "../app/js/lib/days.ts", "forbidden"],
  ["app/main.ts", "../tools/build.ts", "forbidden"],
  ["app/desktop/page/a.ts", "../types.ts", "allowed"],
  ["app/desktop/a.ts", "@quibra/common", "forbidden"],
  ["app/ipc/a.ts", "../lib/paths.ts", "allowed"],
  ["app/ipc/a.ts", "../folders/folder-scan.ts", "allowed"],
  ["app/ipc/a.ts", "../update/update-feed.ts", "types only"],
  ["app/ipc/a.ts", "../host.ts", "forbidden"],
  ["app/ipc/a.ts", "#js/store/schema.ts", "forbidden"],

  [`${JS}/lib/a.ts`, "node:path", "allowed"],
  [`${JS}/lib/a.ts`, "@quibra/common", "forbidden"],
  [`${JS}/csv/a.ts`, "../parser/parser.ts", "allowed"],
  [`${JS}/csv/a.ts`, "../ui/toast.ts", "forbidden"],
  [`${JS}/csv/a.ts`, "../store/ledger.ts", "forbidden"],
  [`${JS}/classify/a.ts`, "#js/merchants.ts", "forbidden"],
  [`${JS}/store/a.ts`, "../merchants.ts", "allowed"],
  [`${JS}/store/a.ts`, "../parser/parser.ts", "types only"],
  [`${JS}/store/a.ts`, "../table/index.ts", "forbidden"],
  [`${JS}/store/a.ts`, "../import/restore.ts", "forbidden"],
  [`${JS}/table/a.ts`, "../ui/pager.ts", "allowed"],
  [`${JS}/ui/a.ts`, "#js/lib/../store.ts", "forbidden"],
  [`${JS}/import/a.ts`, "../store/ledger.ts", "allowed"],
  [`${JS}/a.ts`, "../next/js/router.ts", "forbidden"],

  [`${NEXT}/data/a.ts`, "#js/store/connection.ts", "allowed"],
  [`${NEXT}/views/a.ts`, "../data/store-adapter.ts", "allowed"],
  [`${NEXT}/views/a.ts`, "#js/store/connection.ts", "forbidden"],
  [`${NEXT}/a.ts`, "../../js/store.ts", "forbidden"],

  [`${WORKSPACE}/actions/a.ts`, "#js/store.ts", "allowed"],
  [`${WORKSPACE}/actions/a.ts`, "../kit/press.ts", "allowed"],
  [`${WORKSPACE}/actions/a.ts`, "../screen/palette.ts", "forbidden"],
  [`${WORKSPACE}/screen/a.ts`, "../main.ts", "forbidden"],
  [`${WORKSPACE}/main.ts`, "../../next/js/router.ts", "forbidden"],
  ["app/app/boot.ts", "./next/js/shell.ts", "allowed"],
  ["app/app/boot.ts", "../channels.ts", "forbidden"],

  [`${NEXT}/views/a.page.test.ts`, "#js/store.ts", "allowed"],
  [`${NEXT}/views/testing.ts`, "#js/store/connection.ts", "allowed"],
  [`${JS}/lib/a.page.test.ts`, "../ui/testing.ts", "allowed"],
  [`${JS}/lib/a.page.test.ts`, "../ui/toast.ts", "forbidden"],
  [`${JS}/lib/a.ts`, "../ui/testing.ts", "forbidden"],
  [`${NEXT}/views/a.ts`, "#js/odd-rows.ts", "forbidden"],
  ["app/main.ts", "./testing.ts", "forbidden"],
])("%s importing %s is %s", (file, specifier, verdict) => {
  const passes = (clause: string) =>
    wrongImportsIn(file, `import ${clause} from "${specifier}";`).length === 0;
  // Both results are compared at once, so a failure shows which kind of import went wrong.
  expect({ values: passes("{ a }"), types: passes("type { A }") }).toEqual({
    values: verdict === "allowed",
    types: verdict !== "forbidden",
  });
});

// Each source has exactly one run-time import, of app/logger.ts. A "type" inside the braces
// doesn't make the statement type-only, "?raw" is cut off before resolving, and a quote or
// semicolon in a comment must not end the match early.
test.each([
  'import "../logger.ts";',
  'import text from "../logger.ts?raw";',
  'import {\n  a,\n  type B,\n} from "../logger.ts";',
  'import type { A } from "../menu-template.ts";\nimport * as b from "../logger.ts";',
  'export type A = string;\nexport { b } from "../logger.ts";',
  'import {\n  a, // Not "b"; see below.\n} from "../logger.ts";',
  "await import(`../logger.ts`);",
  'const { a } = await import(\n  "../logger.ts"\n);',
])("finds the run-time import in %j", (source) => {
  // The whole list is compared, so the type import of menu-template.ts in the fourth source must
  // yield no message of its own.
  expect(wrongImportsIn("app/ipc/a.ts", source)).toEqual([
    "app/ipc/a.ts may import only types from app/logger.ts",
  ]);
});
