/**
 * `npm test` checks everything: types, style, imports, and all tests.
 * `npm test -- PATH …` runs the tests of these places alone.
 */

import { spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { findWrongImports } from "./check-imports.ts";

const ROOT = join(import.meta.dirname, "..");

interface Outcome {
  passed: number;
  failed: string[];
}

/**
 * A failed check doesn't stop the later ones, so the summary names all failures of a run. Without
 * paths there are six outcomes: three for types, one each for style and imports, and one for the
 * tests, which adds its number of passed tests.
 */
export default async function test(paths: string[]): Promise<void> {
  const outcomes = [...(paths.length > 0 ? [] : checkCode()), runTests(paths)];
  const passed = outcomes.reduce((sum, outcome) => sum + outcome.passed, 0);
  const failed = outcomes.flatMap((outcome) => outcome.failed);
  if (failed.length > 0) {
    console.log(`\nFailed:\n${failed.map((name) => `  ${name}`).join("\n")}`);
    process.exitCode = 1;
  }
  console.log(`\n${passed} passed, ${failed.length} failed`);
}

function checkCode(): Outcome[] {
  const types = ["host", "page", "packages"].map((part) =>
    check(`types of the ${part}`, () => run("tsc", ["-p", `tsconfig.${part}.json`])),
  );
  const imports = check("imports", () => {
    const wrong = findWrongImports();
    console.log(wrong.join("\n"));
    return wrong.length === 0;
  });
  const colours = process.stdout.isTTY ? [] : ["--colors=off"];
  const style = check("format and lint", () => run("biome", ["ci", ...colours]));
  return [...types, style, imports];
}

/**
 * Calls `holds` at once, so the checks run one after another and their output doesn't mix.
 */
function check(name: string, holds: () => boolean): Outcome {
  return holds() ? { passed: 1, failed: [] } : { passed: 0, failed: [name] };
}

/**
 * The parts of Vitest's JSON report that `runTests` reads.
 */
interface Report {
  numPassedTests: number;
  testResults: {
    name: string;
    status: string;
    assertionResults: { fullName: string; status: string }[];
  }[];
}

/**
 * Takes the results from a report file, because the output of `run` goes straight to the terminal
 * and can't be read here.
 */
function runTests(paths: string[]): Outcome {
  const folder = mkdtempSync(join(tmpdir(), "quibra-test-"));
  const file = join(folder, "report.json");
  try {
    const reporters = ["--reporter=default", "--reporter=json", `--outputFile.json=${file}`];
    const succeeded = run("vitest", ["run", ...reporters, ...paths]);
    const report: Report = JSON.parse(readFileSync(file, "utf8"));
    const failed = report.testResults.flatMap(({ name, status, assertionResults }) => {
      const tests = assertionResults.filter((result) => result.status === "failed");
      // A file that can't be loaded fails without a test of its own.
      if (tests.length === 0 && status === "failed") return [name.slice(ROOT.length + 1)];
      return tests.map(({ fullName }) => fullName);
    });
    // Vitest can exit with an error though no test failed, for example after an unhandled
    // rejection. Without this line such a run would pass.
    if (!succeeded && failed.length === 0) failed.push("the test run itself");
    return { passed: report.numPassedTests, failed };
  } catch {
    // Reached when the report is missing or can't be parsed, as when Vitest didn't start.
    return { passed: 0, failed: ["the test run itself"] };
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

/** Runs one of the installed tools; its output goes to the terminal. */
function run(tool: string, args: string[]): boolean {
  const program = join(ROOT, "node_modules", ".bin", tool);
  // On Windows the entries in `.bin` are command scripts, which Node can't start without a shell.
  const shell = process.platform === "win32";
  // The status is null if the tool couldn't start or was ended by a signal, which counts as
  // failure too.
  return spawnSync(program, args, { cwd: ROOT, stdio: "inherit", shell }).status === 0;
}
