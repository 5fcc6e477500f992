/*
 * Picks the view for a file's content, or a notice when there is nothing to show. The checks run
 * from what is known before loading (kind, size) to the state of the content, and only then does
 * the kind choose among the text views.
 */
import { useState } from "react";
import type { FileKind } from "../../model/files/fileKinds.ts";
import { translate } from "../../text/translate.ts";
import { BusyLine } from "./BusyLine.tsx";
import { FileViewerNotice } from "./FileViewerNotice.tsx";
import { HtmlPageView } from "./html/HtmlPageView.tsx";
import { LazyPdfView } from "./LazyPdfView.tsx";
import { CodeFileView } from "./text/CodeFileView.tsx";
import { MarkdownFileView } from "./text/MarkdownFileView.tsx";
import { TextFileView } from "./text/TextFileView.tsx";
import type { FileContent } from "./useFileContent.ts";

interface FileViewerBodyProps {
  kind: FileKind | null;
  tooLarge: boolean;
  content: FileContent;
  asSource: boolean;
  onPages(count: number): void;
  onDownload?: () => void;
}

export function FileViewerBody({ kind, tooLarge, content, asSource, onPages, onDownload }: FileViewerBodyProps) {
  // Set when the PDF view can't read bytes that did load. It is never reset here, so the notice
  // stays until the component is made anew.
  const [damaged, setDamaged] = useState(false);
  const notice = (text: string) => (
    <FileViewerNotice
      title={translate(tooLarge ? "widgets.fileViewer.tooLarge" : "widgets.fileViewer.cantShow")}
      text={text}
      onDownload={onDownload}
    />
  );

  if (!kind) return notice(translate("widgets.fileViewer.cantShowHint"));
  if (tooLarge) return notice(translate("widgets.fileViewer.tooLargeHint"));
  if (content.state === "loading") return <BusyLine text={translate("widgets.fileViewer.opening")} />;
  if (content.state === "unreadable" || damaged) return notice(translate("widgets.fileViewer.unreadableHint"));
  if (content.state === "pdf") {
    return (
      <LazyPdfView
        bytes={content.bytes}
        onPages={onPages}
        onUnreadable={() => setDamaged(true)}
        notLoaded={notice(translate("chats.notLoaded"))}
      />
    );
  }

  // Loading, unreadable and PDF content have returned above, so what is left has a text.
  const { text } = content;
  switch (kind.kind) {
    case "markdown":
      return asSource ? <CodeFileView text={text} /> : <MarkdownFileView text={text} />;
    case "html":
      // The source of a page is coloured as markup, whereas Markdown source gets no language.
      return asSource ? <CodeFileView text={text} language="markup" /> : <HtmlPageView html={text} />;
    case "code":
      return <CodeFileView text={text} language={kind.language} />;
    default:
      return <TextFileView text={text} />;
  }
}
