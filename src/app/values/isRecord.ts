/** Whether a value from outside (an event, a stored value, a reply) has named fields at all. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}
