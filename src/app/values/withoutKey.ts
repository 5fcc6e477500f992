/** A copy of the record that lacks one key. */
export function withoutKey<Value>(record: Readonly<Record<string, Value>>, key: string): Record<string, Value> {
  const rest = { ...record };
  delete rest[key];
  return rest;
}
