/** The content of an edited message, with those marks that it was first sent with and that the edit left out. */
export function keepDroppedKeys<Content extends Readonly<Record<string, unknown>>>(
  keys: readonly string[],
  content: Content,
  firstContent: Content | undefined,
): Content {
  if (!firstContent || firstContent === content) return content;
  const dropped = keys.filter((key) => key in firstContent && !(key in content));
  if (dropped.length === 0) return content;
  return { ...content, ...Object.fromEntries(dropped.map((key) => [key, firstContent[key]])) };
}
