const AT_ONCE = 3;

/** Works through a list, a few at a time: the connection and the page stay free for what the user is doing. */
export async function fewAtOnce<Item, Result>(
  items: Iterable<Item>,
  work: (item: Item) => Promise<Result>,
  atOnce = AT_ONCE,
): Promise<Result[]> {
  const results: Result[] = [];
  const left = [...items].entries();
  const workLeft = async () => {
    for (const [index, item] of left) results[index] = await work(item);
  };
  await Promise.all(Array.from({ length: atOnce }, workLeft));
  return results;
}
