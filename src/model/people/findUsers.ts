import type { MatrixClient } from "matrix-js-sdk";

/** A name in a script without blanks between its words. */
const NAME = /([\p{Script=Han}\p{Script=Hiragana}])\S+/gu;

/**
 * Asks the server's directory. It keeps 王磊 as one word, but looks for 王 and 磊 as the beginnings of two: whoever it misses
 * is picked from those whose names begin alike.
 */
export async function findUsers(client: MatrixClient, term: string, limit: number) {
  const { results } = await client.searchUserDirectory({ term, limit });
  const beginning = term.replace(NAME, "$1");
  const wanted = term.toLowerCase();
  const isNamedSo = (user: (typeof results)[number]) => user.display_name?.toLowerCase().includes(wanted);
  if (beginning === term || results.some(isNamedSo)) return results;
  const alike = await client.searchUserDirectory({ term: beginning, limit: 50 }).catch((error: unknown) => {
    if (results.length === 0) throw error;
    return { results };
  });
  return [...results, ...alike.results.filter(isNamedSo)];
}
