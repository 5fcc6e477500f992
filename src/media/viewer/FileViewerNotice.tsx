/*
 * Wraps EmptyState with a file icon, the given title and text, and offers a download button only
 * when the caller passes onDownload.
 */
import { FileText } from "lucide-react";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { translate } from "../../text/translate.ts";

interface FileViewerNoticeProps {
  title: string;
  text: string;
  onDownload?: () => void;
}

export function FileViewerNotice({ title, text, onDownload }: FileViewerNoticeProps) {
  const action = onDownload && { label: translate("widgets.fileViewer.download"), onClick: onDownload };
  return <EmptyState icon={FileText} title={title} description={text} action={action} />;
}
