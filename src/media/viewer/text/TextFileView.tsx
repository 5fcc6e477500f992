/*
 * Shows plain text as blocks, each with an estimated height in lines.
 */
import { useMemo } from "react";
import { cutIntoBlocks } from "./textBlocks.ts";

/** For guessing the height of a block that was never laid out. */
const USUAL_LINE_CHARS = 80;

export function TextFileView({ text }: { text: string }) {
  const blocks = useMemo(() => cutIntoBlocks(text), [text]);
  return (
    <pre className="file-text" data-testid="file-viewer-text">
      {blocks.map((block, index) => {
        // One line of 16,000 characters counts as 200 rows; 1,000 lines of 10 characters stay
        // 1,000, since the larger number wins.
        const rows = Math.max(block.lines, Math.round(block.text.length / USUAL_LINE_CHARS));
        return (
          <span key={index} style={{ containIntrinsicHeight: `auto ${rows}lh` }}>
            {block.text}
          </span>
        );
      })}
    </pre>
  );
}
