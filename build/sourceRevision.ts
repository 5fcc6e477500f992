import { execFileSync } from "node:child_process";

/** The first eight digits of the current commit; zeros where the sources come without their history. */
export function sourceRevision(): string {
  try {
    return execFileSync("git", ["rev-parse", "HEAD"], { encoding: "utf8", stdio: ["ignore", "pipe", "ignore"] }).slice(
      0,
      8,
    );
  } catch {
    return "00000000";
  }
}
