import { mkdtempDisposable } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build } from "vite";
import { buildSiteInto } from "../deployment/front/buildSite.ts";
import { withTimeout } from "../src/app/waiting/withTimeout.ts";
import { FIGURES } from "./figures.ts";
import { cellsOf, type Figure, report } from "./report.ts";
import { scaleBound, timeFixedWork } from "./slowness.ts";

/*
 * `npm run bench` measures all figures, `npm run bench -- start` only those named. Where it can, it compares the app
 * with a bare page that only uses the Matrix SDK: same account, same homeserver, same browser. Times of different
 * machines or days say little; the ratios do.
 */
const names = process.argv.slice(2);
const unknown = names.filter((name) => !Object.hasOwn(FIGURES, name));
if (unknown.length > 0) {
  console.error(`No figure is named ${unknown.join(", ")}. There are: ${Object.keys(FIGURES).join(", ")}.`);
  process.exit(1);
}

await using folder = await mkdtempDisposable(join(tmpdir(), "wyndlark-bench-"));
await buildSiteInto(join(folder.path, "app"));
await build({
  root: join(import.meta.dirname, "bare"),
  build: { outDir: join(folder.path, "bare") },
  logLevel: "error",
});

const LIMIT_MS = 15 * 60_000;
// What a figure that has failed was still waiting for fails with its browser, and would take the other figures along.
process.on("unhandledRejection", console.error);

const figures: Figure[] = [];
const unmeasured: string[] = [];
for (const [name, measure] of Object.entries(FIGURES)) {
  if (names.length > 0 && !names.includes(name)) continue;
  console.log(`Measuring ${name}…`);
  await using started = new AsyncDisposableStack();
  try {
    const slowness = await timeFixedWork();
    const results = await withTimeout(measure({ folder: folder.path, started }), LIMIT_MS, name);
    const measured = results.map((figure) => scaleBound(figure, slowness));
    figures.push(...measured);
    for (const figure of measured) console.log(`  ${cellsOf(figure).filter(Boolean).join("   ")}`);
  } catch (error) {
    console.error(error);
    unmeasured.push(name);
  }
}
const allHold = report(figures);
if (unmeasured.length > 0) console.log(`\n  Could not be measured: ${unmeasured.join(", ")}.`);
await folder.remove();
// Without waiting for the timers that the SDK leaves behind: they can take minutes.
process.exit(allHold && unmeasured.length === 0 ? 0 : 1);
