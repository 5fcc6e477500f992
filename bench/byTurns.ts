const RUNS = 5;

/** Measures the app and the bare page by turns, so that whatever else the machine does hits both. */
export async function byTurns<Result>(
  measureApp: () => Promise<Result>,
  measureBare: () => Promise<Result>,
): Promise<{ app: Result[]; bare: Result[] }> {
  // Not counted: the server packs the files at their first request, and the browser compiles the scripts.
  await measureApp();
  await measureBare();
  const results: { app: Result[]; bare: Result[] } = { app: [], bare: [] };
  for (let run = 0; run < RUNS; run++) {
    results.app.push(await measureApp());
    results.bare.push(await measureBare());
  }
  return results;
}
