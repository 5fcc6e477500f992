import { shownFileName } from "../../files/shownFileName.ts";
import { readContent } from "./readContent.ts";
import { bodyWithoutFallback } from "./replyFallback.ts";

/** What somebody wrote with a file. Without a name beside it, a file's text is the name. */
export function wordsWithFile(content: Readonly<Record<string, unknown>>, body?: string): string {
  const text = bodyWithoutFallback(content, body);
  const { filename } = readContent(content);
  return filename && shownFileName(text) !== filename ? text : "";
}

/** All that a message can be known by: its text, or a file's name, or both. */
export function textAndFileName(content: Readonly<Record<string, unknown>>, body?: string): string {
  const { filename, url, file } = readContent(content);
  const text = bodyWithoutFallback(content, body);
  if (wordsWithFile(content, body)) return `${text} · ${filename}`;
  return (url ?? file) ? shownFileName(text) : text;
}
