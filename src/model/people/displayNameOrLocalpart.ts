/** What to call somebody: without a display name of their own, the part of their ID before the server. */
export function displayNameOrLocalpart(userId: string, displayName?: string | null): string {
  if (displayName && displayName !== userId) return displayName;
  return userId.replace(/^@/, "").replace(/:.*$/, "");
}
