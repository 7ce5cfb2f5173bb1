/**
 * `npm run bench` measures the application's work beside a yardstick from the same run, because
 * machines differ. A figure over its goal fails the run. `npm run bench -- WORD` measures only
 * the work that has this word in its name.
 *
 * `bench/figure.ts` says how to add figures. A run has a port and a folder of its own, so several
 * can go side by side.
 */

import { rmSync } from "node:fs";
import { join } from "node:path";
import { type BrowserContext, chromium, type Page } from "playwright";
import { findBrowser } from "../app/desktop/find-browser.js";
import { startApplication } from "../tests/application.ts";
import { useOwnHome } from "../tests/home.ts";
import { descriptions, newDescriptions } from "./bench/descriptions.ts";
import { withFamilyFiles } from "./bench/family-files.ts";
import type { Figure, FigureFacts } from "./bench/figure.ts";
import { GROUPS } from "./bench/groups.ts";
import { build } from "./build.ts";
import { fillSettings } from "./vite/fill-settings.ts";
import { ANY_PORT, serveSources } from "./vite/serve.ts";

const ROUNDS = 7;

/** A view that still says that it is loading does not count as shown. */
const VIEW_LOADED = `(async () => {
  while (document.querySelector(".view-loading")) await new Promise(requestAnimationFrame);
})()`;

/** The figures that need these services answer in their place. */
const SERVICES = {
  PLAID_WORKER_URL: "http://worker.localhost",
  PLAID_URL: "http://aggregator.localhost",
  PLAID_LINK_SCRIPT_URL: "http://aggregator.localhost/link.js",
};

interface BenchPages {
  /** Returns the figures of all groups. Each of their measurements runs in a new page. */
  listFigures(): Promise<Figure[]>;
  close(): Promise<void>;
}

export default async function bench([word = ""]: string[]): Promise<void> {
  const home = useOwnHome();
  const pages = await openBenchPages(home);
  try {
    const start = startFigure(home);
    const figures = [start, withFamilyFiles(start, home), ...(await pages.listFigures())];
    const chosen = figures.filter(({ work }) => work.includes(word));
    if (chosen.length === 0) fail(`No figure has "${word}" in its name.`);
    for (const figure of chosen) await orFail(figure.work, () => report(figure));
  } finally {
    await pages.close();
    rmSync(home, { recursive: true, force: true });
  }
}

async function report(figure: Figure): Promise<void> {
  const { work, yardstick, goal, unit = "ms", rounds = ROUNDS } = figure;
  const taken: number[] = [];
  const bare: number[] = [];
  // The first round only makes the profile and fills the caches. Work and yardstick alternate, so
  // that a busy moment of the machine affects both.
  for (let round = 0; round <= rounds; round += 1) {
    const workFigure = await figure.measure();
    const yardstickFigure = await yardstick.measure();
    if (round === 0) continue;
    taken.push(workFigure);
    bare.push(yardstickFigure);
  }
  const times = median(taken) / median(bare);
  if (!Number.isFinite(times)) throw new Error("The measurements gave no ratio.");
  const line =
    `${work}: ${median(taken).toFixed(1)} ${unit}, ${times.toFixed(2)} times ${yardstick.name}` +
    ` (${median(bare).toFixed(1)} ${unit}; ${goal ? `goal: at most ${goal} times` : "no goal"})`;
  if (goal && times > goal) fail(`${line} – over the goal`);
  else console.log(line);
}

function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}

/** A group or figure that throws fails the run, but the others are still measured. */
async function orFail(name: string, step: () => Promise<unknown>): Promise<void> {
  await step().catch((error) => fail(`${name} failed: ${error}`));
}

function fail(line: string): void {
  console.log(line);
  process.exitCode = 1;
}

/** The one figure that is measured from outside the page, on a build of the whole application. */
function startFigure(home: string): Figure {
  const folder = join(home, "build");
  let built: Promise<void> | undefined;
  return {
    work: "start to the first view",
    async measure() {
      built ??= build(folder, false);
      await built;
      const start = performance.now();
      const application = await startApplication(folder);
      await application.window.evaluate(VIEW_LOADED);
      const taken = performance.now() - start;
      await application.quit();
      return taken;
    },
    yardstick: {
      name: "the browser alone showing an empty page",
      async measure() {
        const start = performance.now();
        const context = await openProfile(join(home, "bare"));
        await context.pages()[0]?.goto("data:text/html,<p>Empty");
        const taken = performance.now() - start;
        await context.close();
        return taken;
      },
    },
    goal: 1.5,
  };
}

/** An ordinary context keeps its databases in memory. One with a profile has them on the disk. */
function openProfile(folder: string): Promise<BrowserContext> {
  return chromium.launchPersistentContext(folder, { executablePath: findBrowser() });
}

async function openBenchPages(home: string): Promise<BenchPages> {
  const browser = await chromium.launch({
    executablePath: findBrowser(),
    args: ["--js-flags=--expose-gc", "--enable-precise-memory-info"],
  });
  const { address, vite } = await serveSources(ANY_PORT, {
    root: join(import.meta.dirname, ".."),
    cacheDir: join(home, "vite"),
    logLevel: "warn",
    plugins: [fillSettings(SERVICES)],
    optimizeDeps: { entries: GROUPS.map((group) => `tools/bench/${group}`) },
    // An edit during the run must not change the code that is being measured.
    server: { hmr: false, watch: { ignored: () => true } },
  });
  const contexts = new Map<string, BrowserContext>();

  async function inNewPage<Result>(context: BrowserContext, use: (page: Page) => Promise<Result>) {
    const page = await context.newPage();
    try {
      await page.goto(`${address}tools/bench/index.html`);
      return await use(page);
    } finally {
      await page.close();
    }
  }

  /** Opens the context that holds a figure's database when it is first needed. */
  async function contextFor({ work, store = "memory" }: Omit<FigureFacts, "yardstick">) {
    const key = store === "memory" ? work : store;
    const known = contexts.get(key);
    if (known) return known;
    const context = await (store === "memory"
      ? browser.newContext()
      : openProfile(join(home, key)));
    contexts.set(key, context);
    await context.exposeFunction("descriptions", descriptions);
    await context.exposeFunction("newDescriptions", newDescriptions);
    if (store === "large") await inNewPage(context, (page) => page.evaluate("seedLargeStore()"));
    if (store === "household") await inNewPage(context, (page) => page.evaluate("seedHousehold()"));
    return context;
  }

  /** All groups load into one page, so that the modules they share load only once. */
  async function listFigures(): Promise<Figure[]> {
    return inNewPage(await contextFor({ work: "list the figures" }), async (page) => {
      const figures: Figure[] = [];
      for (const group of GROUPS) {
        await orFail(group, async () => figures.push(...(await figuresOf(group, page))));
      }
      return figures;
    });
  }

  async function figuresOf(group: string, listingPage: Page): Promise<Figure[]> {
    const load = (page: Page) => page.evaluate<FigureFacts[]>(`loadGroup("${group}")`);
    const listed = await load(listingPage);
    return listed.map((facts, index) => {
      const measure = (name: string) => async () =>
        inNewPage(await contextFor(facts), async (page) => {
          await load(page);
          const isSeeded = facts.store === "large" || facts.store === "household";
          if (isSeeded) await page.evaluate("openLargeStore()");
          return Number(await page.evaluate(`${name}(${index})`));
        });
      const yardstick = { ...facts.yardstick, measure: measure("measureYardstick") };
      return { ...facts, measure: measure("measureWork"), yardstick };
    });
  }

  async function close(): Promise<void> {
    for (const context of contexts.values()) await context.close();
    await browser.close();
    await vite.close();
  }

  return { listFigures, close };
}
