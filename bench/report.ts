export interface Figure {
  title: string;
  /** Milliseconds, one for each run. */
  app: number[];
  bare: number[];
  /** The most that the app may take, as a share of the bare page's time. */
  bound?: number;
}

/** How far the runs of a quiet machine lie apart: the slowest as a multiple of the quickest. */
const QUIET_SPREAD = 1.25;

/** Prints a table of the figures; answers whether all bounds hold. */
export function report(figures: Figure[]): boolean {
  const rows = figures.map(({ title, app, bare, bound }) => {
    const ratio = median(app) / median(bare);
    const verdict = bound === undefined ? "" : `at most ${bound}: ${ratio <= bound ? "holds" : "BROKEN"}`;
    return { cells: [title, milliseconds(app), milliseconds(bare), ratio.toFixed(2), verdict], ratio, bound };
  });
  const heading = ["", "app", "SDK alone", "ratio", ""];
  const lines = [heading, ...rows.map(({ cells }) => cells)];
  const widths = heading.map((_, column) => Math.max(...lines.map((line) => line[column]?.length ?? 0)));
  for (const line of lines) {
    console.log(`  ${line.map((cell, column) => cell.padEnd(widths[column] ?? 0)).join("   ")}`.trimEnd());
  }
  if (figures.some(({ app, bare }) => spread(app) > QUIET_SPREAD || spread(bare) > QUIET_SPREAD)) {
    console.log("\n  The times lie far apart: something else kept this machine busy. Run it again in peace.");
  }
  return rows.every(({ ratio, bound }) => bound === undefined || ratio <= bound);
}

function median(values: number[]): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)] ?? Number.NaN;
}

function spread(values: number[]): number {
  return Math.max(...values) / Math.min(...values);
}

function milliseconds(values: number[]): string {
  const [middle, least, most] = [median(values), Math.min(...values), Math.max(...values)].map(Math.round);
  return `${middle} ms (${least}..${most})`;
}
