import { memo, useEffect, useMemo, useState } from "react";
import { highlightCode } from "../../../app/markup/code/highlightCode.ts";
import { useIsNear } from "../../../app/ui/useIsNear.ts";
import { prettyPrintJson } from "./prettyPrintJson.ts";
import { cutIntoBlocks, cutMarkup, type TextBlock } from "./textBlocks.ts";

/** In dense code nearly every character becomes an element: a file of a megabyte would take gigabytes. */
const CODE_HIGHLIGHT_MAX_CHARS = 200_000;

/** Code with line numbers: plain at once, in colours when they come. */
export function CodeFileView({ text, language }: { text: string; language?: string }) {
  const code = useMemo(() => (language === "json" ? prettyPrintJson(text) : text), [text, language]);
  const blocks = useMemo(() => cutIntoBlocks(code), [code]);
  const [coloured, setColoured] = useState<{ of: TextBlock[]; markup: string[] }>();

  useEffect(() => {
    if (!language || code.length > CODE_HIGHLIGHT_MAX_CHARS) return undefined;
    let wanted = true;
    void highlightCode(code, language, () => wanted).then(
      (markup) => wanted && markup && setColoured({ of: blocks, markup: cutMarkup(markup, blocks) }),
    );
    return () => {
      wanted = false;
    };
  }, [code, blocks, language]);

  const last = blocks.at(-1);
  const digits = String(last ? last.firstLine + last.lines - 1 : 1).length;
  const markup = coloured?.of === blocks ? coloured.markup : [];
  return (
    <pre className="file-text numbered" data-testid="file-viewer-code">
      {blocks.map((block, index) => (
        <CodeBlock key={index} block={block} digits={digits} markup={markup[index]} />
      ))}
    </pre>
  );
}

interface CodeBlockProps {
  block: TextBlock;
  digits: number;
  markup?: string;
}

/** Its numbers and colours are made when it first comes near: a file can have millions of lines. */
const CodeBlock = memo(function CodeBlock({ block, digits, markup }: CodeBlockProps) {
  const [ref, near] = useIsNear("once");
  const due = near || block.firstLine === 1;
  const inside = useMemo(() => (due && markup ? { __html: markup } : undefined), [due, markup]);
  return (
    <span ref={ref} style={{ containIntrinsicHeight: `auto ${block.lines}lh` }}>
      {/* Drawn by the style sheet, so that no selection holds them. */}
      <span
        className="gutter"
        style={{ width: `${digits}ch` }}
        data-numbers={due ? numbersOf(block) : ""}
        aria-hidden
      />
      {inside ? <code key="coloured" dangerouslySetInnerHTML={inside} /> : <code>{block.text}</code>}
    </span>
  );
});

function numbersOf({ firstLine, lines, continues }: TextBlock): string {
  return Array.from({ length: lines }, (_, index) => (index === 0 && continues ? "" : firstLine + index)).join("\n");
}
