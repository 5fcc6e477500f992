/* Renders a Markdown file apart from the page: for some texts that takes minutes, and only a worker can be ended. */
import { markdownFileToHtml } from "../../../app/markup/markdown.ts";
import { sanitizeMessageHtml } from "../../../app/markup/sanitize.ts";

/** More than these would stop the page for seconds while they are drawn. */
const MAX_TAGS = 150_000;

function render(text: string): string | null {
  try {
    const html = sanitizeMessageHtml(markdownFileToHtml(text), text);
    return html.split("<", MAX_TAGS).length < MAX_TAGS ? html : null;
  } catch {
    // The file then shows as it was written.
    return null;
  }
}

addEventListener("message", ({ data }: MessageEvent<string>) => postMessage(render(data)));
postMessage("ready");
