import { outgoingMarkdown } from "../../../app/markup/outgoingMarkdown.ts";

/** Longer than for what others wrote: a busy moment must not send the text without its formatting. */
const OWN_TEXT_LIMIT_MS = 3000;

const ESCAPES: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  "\u00a0": "&nbsp;",
  "\n": "<br/>",
};

export const escapeComposerHtml = (text: string): string =>
  text.replace(/[&<>\u00a0\n]/g, (sign) => ESCAPES[sign] ?? sign);

/** The HTML that a text in Markdown is sent with, if it needs any. */
export const renderComposerMarkdown = (text: string): string | undefined => outgoingMarkdown(text, OWN_TEXT_LIMIT_MS);
