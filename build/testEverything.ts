import { spawnSync } from "node:child_process";
import { mkdirSync, readFileSync, rmSync } from "node:fs";

/*
 * What `npm test` runs, one after the other, down to the line with the counts. Every step runs even when an earlier
 * one failed, so that one look shows all there is to mend.
 */
interface Counts {
  passed: number;
  failed: number;
  skipped: number;
}

const UNIT_REPORT = "test-results/unit.json";
const JOURNEY_REPORT = "test-results/journeys.json";

function run(title: string, command: string, ...args: string[]): boolean {
  console.log(`\n— ${title}`);
  return spawnSync(command, args, { stdio: "inherit" }).status === 0;
}

/** The counts of a report; a run that ended without one counts as a failure. */
function countsOf(file: string, ended: boolean, read: (report: never) => Counts): Counts {
  try {
    const counts = read(JSON.parse(readFileSync(file, "utf8")) as never);
    return { ...counts, failed: Math.max(counts.failed, ended ? 0 : 1) };
  } catch {
    return { passed: 0, failed: 1, skipped: 0 };
  }
}

rmSync("test-results", { recursive: true, force: true });
mkdirSync("test-results");

const checks = [
  run("Types of the app", "tsc", "--noEmit", "-p", "tsconfig.json"),
  run("Types of what runs on Node", "tsc", "--noEmit", "-p", "tsconfig.node.json"),
  run("Types of the service worker", "tsc", "--noEmit", "-p", "src/service-worker/tsconfig.json"),
  run("Lint", "oxlint", "--deny-warnings"),
  run("Format", "oxfmt", "--check"),
];
const unit = countsOf(
  UNIT_REPORT,
  run("Rules", "vitest", "run", "--reporter=default", "--reporter=json", `--outputFile=${UNIT_REPORT}`),
  (report: { numPassedTests: number; numFailedTests: number; numPendingTests: number }) => ({
    passed: report.numPassedTests,
    failed: report.numFailedTests,
    skipped: report.numPendingTests,
  }),
);
const journeys = countsOf(
  JOURNEY_REPORT,
  run("Journeys in a browser", "playwright", "test", "-c", "e2e/playwright.config.ts"),
  ({ stats }: { stats: { expected: number; flaky: number; unexpected: number; skipped: number } }) => ({
    passed: stats.expected + stats.flaky,
    failed: stats.unexpected,
    skipped: stats.skipped,
  }),
);

const passed = checks.filter(Boolean).length + unit.passed + journeys.passed;
const failed = checks.filter((ok) => !ok).length + unit.failed + journeys.failed;
const skipped = unit.skipped + journeys.skipped;
console.log(`\n${passed} passed, ${failed} failed${skipped ? `, ${skipped} skipped` : ""}`);
process.exitCode = failed ? 1 : 0;
