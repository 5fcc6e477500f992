/*
 * Renders what a composer shows as the HTML that its Markdown gives. The text comes from the
 * writing store and is deferred, so the preview can lag behind the text area; where the Markdown
 * yields no HTML, the escaped text stands in.
 */
import { useDeferredValue, useMemo } from "react";
import { useStore } from "zustand";
import { boundedHtml } from "../../../app/markup/boundedHtml.ts";
import { outgoingMarkdown } from "../../../app/markup/outgoingMarkdown.ts";
import { translate } from "../../../text/translate.ts";
import { shownIn, type Writing } from "../text/writing.ts";
import { escapeComposerHtml } from "./composerMarkdown.ts";

/** The text as it will go out. */
export function MarkdownPreview({ writing }: { writing: Writing }) {
  // The key press is drawn first.
  const text = useDeferredValue(useStore(writing.store, (state) => shownIn(state).text));
  // A key press renders this once with the old text before the new one arrives, and the memo then
  // returns the ready HTML.
  const html = useMemo(
    () => ({ __html: boundedHtml(outgoingMarkdown(text) ?? escapeComposerHtml(text), text) }),
    [text],
  );
  return (
    <section
      className="markdown-preview"
      tabIndex={0}
      aria-label={translate("widgets.composer.preview")}
      data-testid="markdown-preview"
    >
      <small>{translate("widgets.composer.preview")}</small>
      <div className="prose message-with-mentions" dangerouslySetInnerHTML={html} />
    </section>
  );
}
