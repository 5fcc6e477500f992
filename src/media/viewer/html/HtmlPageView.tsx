import { useMemo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { IS_ANDROID } from "../../../app/platform.ts";
import { translate } from "../../../text/translate.ts";
import { CodeFileView } from "../text/CodeFileView.tsx";
import { makeSafeHtmlPage, pageAroundFrame, policyElement } from "./safeHtmlPage.ts";
import { useOwnFocus } from "./useOwnFocus.ts";

// Never "allow-same-origin": the page could then read the session.
const PAGE_SANDBOX_FLAGS = "allow-scripts allow-popups allow-popups-to-escape-sandbox";
const ANDROID_PAGE_SANDBOX_FLAGS = "allow-scripts allow-top-navigation-by-user-activation";

const sandbox = IS_ANDROID ? ANDROID_PAGE_SANDBOX_FLAGS : PAGE_SANDBOX_FLAGS;

/** Two frames: where a page may send itself is decided by the policy of the page around it, not by its own. */
export function HtmlPageView({ html }: { html: string }) {
  const title = translate("widgets.fileViewer.pageFrame");
  const page = useMemo(() => {
    const safe = makeSafeHtmlPage(html, IS_ANDROID ? "_top" : "_blank");
    return safe && pageAroundFrame({ html: safe, title, sandbox, head: policyElement("frame-src 'none'") });
  }, [html, title]);
  const frame = useRef<HTMLIFrameElement>(null);
  const [ended, setEnded] = useState(false);
  useOwnFocus(frame, () => flushSync(() => setEnded(true)));
  if (!page || ended) return <CodeFileView text={html} language="markup" />;
  return (
    <div className="size-full">
      <iframe
        ref={frame}
        className="block size-full bg-white"
        title={title}
        sandbox={sandbox}
        referrerPolicy="no-referrer"
        srcDoc={page}
        data-testid="file-viewer-page"
      />
    </div>
  );
}
