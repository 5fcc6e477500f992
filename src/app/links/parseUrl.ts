/** Of links to people, chats and messages. */
export const PERMALINK_HOST = "matrix.to";

export function parseUrl(text: string, base?: string): URL | undefined {
  try {
    return new URL(text, base);
  } catch {
    return undefined;
  }
}
