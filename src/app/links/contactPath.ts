export const INVITATIONS_PATH = "/contacts/invitations";

/** The in-app path of somebody's profile. */
export function contactPath(userId: string): string {
  return `/contacts/${encodeURIComponent(userId)}`;
}
