/*
 * Draws a badge from a file name's extension: a known one passes its family and capital letters on
 * as data attributes, any other shows an icon.
 */
import { FileText } from "lucide-react";

const FAMILIES = [
  { family: "pdf", extensions: ["pdf"] },
  { family: "code", extensions: ["ts", "tsx", "js", "jsx", "py", "json", "html", "css", "sh", "yaml", "yml"] },
  { family: "archive", extensions: ["zip", "gz", "tar", "7z"] },
];

export function FileTypeBadge({ name }: { name: string }) {
  // Without a dot, lastIndexOf gives -1, so the whole name counts as the extension.
  const extension = name.slice(name.lastIndexOf(".") + 1).toLowerCase();
  const family = FAMILIES.find(({ extensions }) => extensions.includes(extension))?.family;
  return (
    <span className="file-kind" data-family={family} data-letters={family && extension.toUpperCase()} aria-hidden>
      {!family && <FileText className="icon" />}
    </span>
  );
}
