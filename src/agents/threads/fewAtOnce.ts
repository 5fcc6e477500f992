const AT_ONCE = 3;

/** Works through a list, a few at a time, so that the connection stays free for what the user is doing. */
export async function fewAtOnce<Item>(items: Iterable<Item>, work: (item: Item) => Promise<void>): Promise<void> {
  const left = [...items].values();
  const workLeft = async () => {
    for (const item of left) await work(item);
  };
  await Promise.all(Array.from({ length: AT_ONCE }, workLeft));
}
