/*
 * Draws an icon beside the given label and handles no drop events itself.
 */
import { FileUp } from "lucide-react";

export function FileDropOverlay({ label }: { label: string }) {
  return (
    <div className="file-drop" data-testid="file-drop-overlay">
      <FileUp className="icon s24" aria-hidden />
      <span className="cut">{label}</span>
    </div>
  );
}
