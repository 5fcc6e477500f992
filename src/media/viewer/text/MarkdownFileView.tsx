/*
 * Has a worker turn Markdown into HTML and shows a busy line until the answer for the current text
 * is there. Without HTML, the source goes to CodeFileView.
 */
import { useEffect, useState } from "react";
import { useTextLinkClick } from "../../../app/links/useTextLinkClick.ts";
import { classNames } from "../../../app/ui/classNames.ts";
import { timedWorker } from "../../../app/waiting/timedWorker.ts";
import { translate } from "../../../text/translate.ts";
import { BusyLine } from "../BusyLine.tsx";
import { CodeFileView } from "./CodeFileView.tsx";

/**
 * Counted in characters of the source, not of the HTML; only a longer text gets the "long" class.
 */
const LONG_CHARS = 50_000;

const renderMarkdown = timedWorker<string>(
  () => new Worker(new URL("./markdownWorker.ts", import.meta.url), { type: "module" }),
);

/** What can't be rendered, or not in time, shows as source. */
export function MarkdownFileView({ text }: { text: string }) {
  const routeLinkClick = useTextLinkClick();
  const [made, setMade] = useState<{ of: string; inside?: { __html: string } }>();

  useEffect(() => {
    let wanted = true;
    // After a change of text or an unmount, wanted is false, so a late answer can't replace a
    // newer one.
    void renderMarkdown(text, () => wanted).then(
      (html) => wanted && setMade({ of: text, inside: html === undefined ? undefined : { __html: html } }),
    );
    return () => {
      wanted = false;
    };
  }, [text]);

  if (made?.of !== text) return <BusyLine text={translate("widgets.fileViewer.opening")} />;
  if (!made.inside) return <CodeFileView text={text} />;
  // The HTML goes in as it comes. The worker has already run sanitizeMessageHtml on it, and markup
  // from elsewhere would need the same.
  return (
    <div
      className={classNames("file-markdown prose message-with-mentions", text.length > LONG_CHARS && "long")}
      dangerouslySetInnerHTML={made.inside}
      onClick={routeLinkClick}
      data-testid="file-viewer-markdown"
    />
  );
}
