const EVENT_MAX_BYTES = 65_536;
/** What the homeserver puts around a content. */
const ENVELOPE_BYTES = 4096;

/** Whether homeservers take a content of this size. Encrypting makes it a third larger. */
export function fitsOneEvent(content: object, encrypted: boolean): boolean {
  const bytes = new TextEncoder().encode(JSON.stringify(content)).length;
  return (encrypted ? (bytes * 4) / 3 : bytes) + ENVELOPE_BYTES <= EVENT_MAX_BYTES;
}
