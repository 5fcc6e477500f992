/** The part of a user ID before the server's name, still with its "@". */
export function stripServerName(userId: string | null | undefined): string {
  return userId?.split(":", 1)[0] ?? "";
}
