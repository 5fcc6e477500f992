/** Whether a number stands for a moment at all. Servers pass on any, and formatting one that doesn't throws. */
export function isDate(time: unknown): time is number {
  return typeof time === "number" && !Number.isNaN(new Date(time).getTime());
}
