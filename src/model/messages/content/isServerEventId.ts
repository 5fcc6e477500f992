/** An own row goes by its transaction ID until the server has it. That ID means nothing to anybody else. */
export function isServerEventId(id: string): boolean {
  return id.startsWith("$");
}
