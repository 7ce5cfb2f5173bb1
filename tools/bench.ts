/**
 * `npm run bench`: how long the application's work takes, beside a yardstick from
 * the same run, because machines differ. A figure over its goal fails the run.
 * `npm run bench -- WORD` measures only the work that has this word in its name.
 */

import { rmSync } from "node:fs";
import { join } from "node:path";
import { type Browser, type BrowserContext, chromium } from "playwright";
import { createServer } from "vite";
import { findBrowser } from "../app/desktop/find-browser.js";
import { startApplication } from "../tests/application.ts";
import { useOwnHome } from "../tests/home.ts";
import {
  type ClassificationBench,
  newRowsToClassify,
  rowsToClassify,
} from "./bench/classification.ts";
import { BUILD_FOLDER, ensureBuilt } from "./build.ts";

const PORT = 5311;
const PAGE = `http://quibra.localhost:${PORT}/tools/bench/index.html`;
const ROUNDS = 7;
/** Rows to classify in a second. */
const LOWEST_SPEED = 50_000;

/** The function in the bench page, what it does, and its goal in instants of 100 ms. */
const WIDGET_WORK = [
  ["filterList", "filter 100,000 rows and show their first page", 1],
  ["sortList", "sort them by amount and show their first page", 1.5],
  ["openBreakdown", "open their spending breakdown", 1.5],
] as const;

interface Figure {
  work: string;
  yardstick: string;
  /** How many times the yardstick the work may take. */
  goal: number;
  unit?: "ms" | "MB";
  /** Fewer than usual, where one takes long. */
  rounds?: number;
  measure(): Promise<number>;
  measureYardstick(): Promise<number>;
}

export default async function bench([word = ""]: string[]): Promise<void> {
  await ensureBuilt();
  const home = useOwnHome();
  const server = await createServer({
    configFile: false,
    root: join(import.meta.dirname, ".."),
    cacheDir: join(home, "vite"),
    server: { host: "127.0.0.1", port: PORT, strictPort: true, hmr: false },
  });
  await server.listen();
  const browser = await chromium.launch({
    executablePath: findBrowser(),
    args: ["--js-flags=--expose-gc", "--enable-precise-memory-info"],
  });

  // An ordinary context keeps its databases in memory; this one has them on the disk.
  const onDisk = await chromium.launchPersistentContext(join(home, "stored"), {
    executablePath: findBrowser(),
  });

  await onDisk.exposeFunction("descriptions", (count: number) =>
    rowsToClassify(count).map(({ raw }) => raw),
  );

  const figures: Figure[] = [
    {
      work: "start to the first view",
      yardstick: "the browser alone showing an empty page",
      goal: 1.5,
      measure: startToView,
      measureYardstick: () => startBrowser(join(home, "bare")),
    },
    {
      work: "open the database",
      yardstick: "the browser's own opening",
      goal: 5,
      ...pageWork(await browser.newContext(), "openDatabase", "openDatabaseBare"),
    },
    {
      work: "parse a statement of 100,000 rows",
      yardstick: "PapaParse splitting the same text",
      goal: 8,
      ...pageWork(await browser.newContext(), "parseStatement", "splitStatement"),
    },
    {
      work: "memory for the rows of that statement",
      yardstick: "the memory for half of them",
      goal: 2.2,
      unit: "MB",
      ...pageWork(await browser.newContext(), "memoryOfStatement", "memoryOfHalfStatement"),
    },
    {
      work: "store 100,000 finished rows",
      yardstick: "bare IndexedDB calls for the same rows, indexes and log entries",
      goal: 1.2,
      rounds: 3,
      ...pageWork(onDisk, "storeRows", "storeRowsBare"),
    },
    {
      work: "import a statement of 100,000 rows",
      yardstick: "bare IndexedDB calls for the same finished rows and log entries",
      goal: 1.5,
      rounds: 3,
      ...pageWork(onDisk, "importStatement", "importStatementBare"),
    },
    {
      work: "import 10,000 rows into 10,000: the longest time without a reaction",
      yardstick: "an instant",
      goal: 1,
      rounds: 5,
      ...pageWork(onDisk, "longestStall", "anInstant"),
    },
    {
      work: "list: open it over 100,000 stored rows",
      yardstick: "reading them with getAll",
      goal: 1.3,
      ...pageWork(onDisk, "openList", "readAllBare"),
    },
    {
      work: "list: the slowest key of a search, to the repainted list",
      yardstick: "an instant",
      goal: 1,
      ...pageWork(onDisk, "searchList", "anInstant"),
    },
  ];
  for (const [name, work, goal] of WIDGET_WORK) {
    const measures = pageWork(await browser.newContext(), name, "anInstant");
    figures.push({ work: `widgets: ${work}`, yardstick: "an instant", goal, ...measures });
  }
  for (const figure of figures) if (figure.work.includes(word)) await report(figure);
  if ("classify".includes(word)) await reportClassification(browser);

  await onDisk.close();
  await browser.close();
  await server.close();
  rmSync(home, { recursive: true, force: true });
}

async function report(figure: Figure): Promise<void> {
  const { work, yardstick, goal, unit = "ms", rounds = ROUNDS, ...measures } = figure;
  const taken: number[] = [];
  const bare: number[] = [];
  // The first round only makes the profile and fills the caches. Turns are taken, so that a busy
  // moment of the machine meets both.
  for (let round = 0; round <= rounds; round += 1) {
    const workFigure = await measures.measure();
    const yardstickFigure = await measures.measureYardstick();
    if (round === 0) continue;
    taken.push(workFigure);
    bare.push(yardstickFigure);
  }
  const times = median(taken) / median(bare);
  const isOver = times > goal;
  if (isOver) process.exitCode = 1;
  console.log(
    `${work}: ${median(taken).toFixed(1)} ${unit}, ${times.toFixed(2)} times ${yardstick}` +
      ` (${median(bare).toFixed(1)} ${unit}; goal: at most ${goal} times)${isOver ? " – over the goal" : ""}`,
  );
}

async function reportClassification(browser: Browser): Promise<void> {
  const rows = rowsToClassify(100_000);
  const newRows = newRowsToClassify(5_000);
  const speeds: number[] = [];
  const newRowTimes: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const page = await browser.newPage();
    await page.goto(PAGE);
    const { speed, newRow } = await page.evaluate(
      ([all, unseen]) => (globalThis as unknown as ClassificationBench).classify(all, unseen),
      [rows, newRows] as const,
    );
    await page.close();
    speeds.push(speed);
    newRowTimes.push(newRow);
  }
  const isUnder = median(speeds) < LOWEST_SPEED;
  if (isUnder) process.exitCode = 1;
  console.log(
    `classify 100,000 rows: ${Math.round(median(speeds)).toLocaleString("en")} a second` +
      ` (goal: at least ${LOWEST_SPEED.toLocaleString("en")})${isUnder ? " – under the goal" : ""},` +
      ` ${median(newRowTimes).toFixed(3)} ms for one whose description is new`,
  );
}

function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}

async function startToView(): Promise<number> {
  const start = performance.now();
  const application = await startApplication(BUILD_FOLDER);
  const taken = performance.now() - start;
  await application.quit();
  return taken;
}

async function startBrowser(profile: string): Promise<number> {
  const start = performance.now();
  const context = await chromium.launchPersistentContext(profile, {
    executablePath: findBrowser(),
  });
  const [page] = context.pages();
  await page?.goto("data:text/html,<p>Empty");
  const taken = performance.now() - start;
  await context.close();
  return taken;
}

/** Both kinds of work in the bench page, each time in a new one, over the same stored data. */
function pageWork(context: BrowserContext, work: string, yardstick: string) {
  const run = async (name: string) => {
    const page = await context.newPage();
    await page.goto(PAGE);
    const taken = await page.evaluate(`${name}()`);
    await page.close();
    return Number(taken);
  };
  return { measure: () => run(work), measureYardstick: () => run(yardstick) };
}
