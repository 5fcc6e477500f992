/** Times of the app beside those of the bare page, in milliseconds, one for each run. */
interface Comparison {
  title: string;
  app: number[];
  bare: number[];
  /** The most that the app may take, as a share of the bare page's time. */
  bound?: number;
}

/** Values of the app alone, one for each run. */
interface Amount {
  title: string;
  app: number[];
  /** "ms", or what is counted. */
  unit: string;
  /** The most that their median may be; of milliseconds, on the machine that they were set on. */
  bound: number;
  /** Most of the milliseconds go to the browser's own layout and painting. */
  isDrawing?: true;
  /** How many times as long such work takes here. */
  slowness?: number;
}

export type Figure = Comparison | Amount;

export const mostlyDrawn = (figures: Figure[]): Figure[] => figures.map((figure) => ({ ...figure, isDrawing: true }));

/** Makes figures of runs that each gave several values. */
export const amountsOf =
  <Run extends object>(title: string, runs: readonly Run[]) =>
  (what: string, valueOfRun: (run: Run) => number, unit: string, bound: number): Amount => ({
    title: `${title} ${what}`,
    app: runs.map(valueOfRun),
    unit,
    bound,
  });

/** How far the runs of a quiet machine lie apart: the slowest as a multiple of the quickest. */
const QUIET_SPREAD = 1.25;

/** Prints a table of the figures; answers whether all bounds hold. */
export function report(figures: Figure[]): boolean {
  console.log(`
The median of the runs (least..most). The SDK alone is timed to the form that it signs in with, and in an account with
many rooms to its first sync with the server. Bounds in milliseconds are multiplied by how long this machine takes for a
fixed piece of work.
`);
  const heading = ["", "app", "SDK alone", "ratio", ""];
  const lines = [heading, ...figures.map(cellsOf)];
  const widths = heading.map((_, column) => Math.max(...lines.map((line) => line[column]?.length ?? 0)));
  for (const line of lines) {
    console.log(`  ${line.map((cell, column) => cell.padEnd(widths[column] ?? 0)).join("   ")}`.trimEnd());
  }
  if (figures.some((figure) => "bare" in figure && Math.max(spread(figure.app), spread(figure.bare)) > QUIET_SPREAD)) {
    console.log("\n  The times lie far apart: something else kept this machine busy. Run it again in peace.");
  }
  return figures.every(holds);
}

/** What a line says of a figure: its title, the app's values, the bare page's, their ratio and the verdict. */
export function cellsOf(figure: Figure): string[] {
  const { title, app, bound } = figure;
  const verdict = holds(figure) ? "holds" : "BROKEN";
  if ("unit" in figure) {
    const { unit, slowness } = figure;
    const scaled = slowness === undefined ? "" : ` × ${slowness.toFixed(2)}`;
    return [title, range(app, unit), "", "", `at most ${bound} ${unit}${scaled}: ${verdict}`];
  }
  const limit = bound === undefined ? "" : `at most ${bound}: ${verdict}`;
  return [title, range(app, "ms"), range(figure.bare, "ms"), valueOf(figure).toFixed(2), limit];
}

function holds(figure: Figure): boolean {
  const slowness = ("unit" in figure && figure.slowness) || 1;
  return figure.bound === undefined || valueOf(figure) <= figure.bound * slowness;
}

function valueOf(figure: Figure): number {
  return median(figure.app) / ("bare" in figure ? median(figure.bare) : 1);
}

export function median(values: number[]): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)] ?? Number.NaN;
}

function spread(values: number[]): number {
  return Math.max(...values) / Math.min(...values);
}

function range(values: number[], unit: string): string {
  const [middle, least, most] = [median(values), Math.min(...values), Math.max(...values)].map((value) =>
    Number(value.toFixed(value < 100 ? 1 : 0)),
  );
  return `${middle} ${unit} (${least}..${most})`;
}
