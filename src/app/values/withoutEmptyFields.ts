/** The record without the fields that hold no value, so that it says only what is known. */
export function withoutEmptyFields<Fields extends object>(record: Fields): Fields {
  const known = { ...record };
  for (const [field, value] of Object.entries(record)) {
    if (value === undefined) Reflect.deleteProperty(known, field);
  }
  return known;
}
