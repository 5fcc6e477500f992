import { REAL_HOST_CLASS } from "./showRealHosts.ts";

const BLOCK = /^(?:P|DIV|H\d|HR|[UO]L|LI|BLOCKQUOTE|TABLE|CAPTION|TR|DETAILS|SUMMARY)$/;

/**
 * The words of safe markup, with its lines and the indents of its code. What the app put behind a link is left out.
 * `wordsOfLink` can give others for a link, or change what is in it.
 */
export function textOfHtml(html: string, wordsOfLink?: (link: HTMLAnchorElement) => string | undefined): string {
  const template = document.createElement("template");
  template.innerHTML = html;
  const blocks: string[] = [];
  let words = "";
  let bullet = "";

  function endBlock(): void {
    const block = words
      .replace(/ *\n */g, "\n")
      .replace(/ +/g, " ")
      .trim();
    words = "";
    if (!block) return;
    blocks.push(bullet + block);
    bullet = "";
  }

  function add(node: Node): void {
    const other = node instanceof HTMLAnchorElement ? wordsOfLink?.(node) : undefined;
    if (other !== undefined) words += other;
    else if (node instanceof Text) words += node.data.replace(/\s+/g, " ");
    else if (node instanceof HTMLBRElement) words += "\n";
    else if (node instanceof HTMLImageElement) words += node.alt;
    else if (node instanceof HTMLPreElement) {
      endBlock();
      for (const lineEnd of node.querySelectorAll("br")) {
        // Some apps write both.
        if (!lineEnd.nextSibling?.textContent?.startsWith("\n")) lineEnd.replaceWith("\n");
      }
      blocks.push(node.textContent.replace(/\n$/, ""));
    } else if (!(node instanceof HTMLSpanElement && node.className === REAL_HOST_CLASS)) addInside(node);
  }

  function addInside(node: Node): void {
    const isBlock = BLOCK.test(node.nodeName);
    if (isBlock) endBlock();
    if (node instanceof HTMLLIElement) bullet = bulletOf(node);
    node.childNodes.forEach(add);
    if (node instanceof HTMLTableCellElement) words += "\t";
    if (isBlock) endBlock();
  }

  addInside(template.content);
  endBlock();
  return blocks.join("\n");
}

function bulletOf(item: HTMLLIElement): string {
  const list = item.parentNode;
  // Counting from the first each time would take seconds with thousands.
  return list instanceof HTMLOListElement ? `${list.start++}. ` : "• ";
}
