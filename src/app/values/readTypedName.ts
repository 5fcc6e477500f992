/** The username, with its server where that was typed too, of "mara", "@mara" or a full ID; nothing for an e-mail address. */
export function readTypedName(typed: string): { username: string; server?: string } | undefined {
  const name = typed.trim();
  if (/^[^@\s]+@[^@\s]+$/.test(name)) return undefined;
  const [, username = "", server] = /^@?([^:]*):?(.*)$/s.exec(name) ?? [];
  return { username, server: server || undefined };
}
