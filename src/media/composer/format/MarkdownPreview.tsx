import { useDeferredValue, useMemo } from "react";
import { useStore } from "zustand";
import { renderMarkdownHtml } from "../../../app/markup/renderMarkdownHtml.ts";
import { translate } from "../../../text/translate.ts";
import { shownIn, type Writing } from "../text/writing.ts";

export function MarkdownPreview({ writing }: { writing: Writing }) {
  // The key press is drawn first.
  const text = useDeferredValue(useStore(writing.store, (state) => shownIn(state).text));
  const html = useMemo(() => ({ __html: renderMarkdownHtml(text) }), [text]);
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
