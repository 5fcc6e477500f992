/** A file that is dropped where nobody takes it: the browser would open it, in place of the app or in a tab beside it. */
export function installDropGuard(): void {
  for (const type of ["dragover", "drop"] as const) {
    addEventListener(type, (event) => event.dataTransfer?.types.includes("Files") && event.preventDefault());
  }
}
