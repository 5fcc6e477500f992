/** The account of the people who run the user's server. */
export function getServiceAccountId(ownUserId: string | null | undefined): string | undefined {
  const server = /:(.+)/.exec(ownUserId ?? "")?.[1];
  return server && `@wyndlark:${server}`;
}
