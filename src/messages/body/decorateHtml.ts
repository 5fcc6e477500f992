import { findUrls } from "../../app/markup/urls.ts";
import {
  findMentions,
  MAX_MENTION_LINKS,
  type MentionMember,
  userPermalink,
} from "../../model/messages/mentions/mentions.ts";
import { translate } from "../../text/translate.ts";
import { type EventRef, scanEventRefs } from "../text/eventRefs.ts";

/* What the app adds to a body once it is sanitised. A template's content loads and runs nothing. */

/** One reference written thousands of times would be as many live views. */
const MAX_CHIPS = 50;

/** Makes a link of every address that its writer left to the reader's app. */
export function linkAddressesInHtml(html: string): string {
  if (!/https?:\/\//.test(html)) return html;
  return rewrite(html, (root) => {
    for (const node of proseTexts(root)) replaceRuns(node, findUrls(node.data), ({ url }) => linkTo(url, url));
  });
}

/** Makes a link of every mention outside links and code. */
export function linkMentionsInHtml(html: string, members: readonly MentionMember[]): string {
  if (!html.includes("@")) return html;
  let room = MAX_MENTION_LINKS;
  return rewrite(html, (root) => {
    for (const node of proseTexts(root)) {
      const mentions = findMentions(node.data, members).filter(() => room-- > 0);
      replaceRuns(node, mentions, ({ userId, label }) => linkTo(userPermalink(userId), label));
    }
  });
}

/** Puts a slot for a chip wherever one of the references stands, in the text or as inline code. */
export function insertIdChipSlots(html: string, references: readonly EventRef[]): string {
  if (references.length === 0) return html;
  const ids = new Set(references.map(({ id }) => id));
  let room = MAX_CHIPS;
  return rewrite(html, (root) => {
    for (const node of proseTexts(root)) {
      const cited = scanEventRefs(node.data).filter(({ id }) => ids.has(id) && room-- > 0);
      replaceRuns(node, cited, ({ id }) => chipSlot(id));
    }
    for (const code of root.querySelectorAll("code")) {
      const id = code.textContent.trim();
      if (ids.has(id) && !code.closest("pre, a") && room-- > 0) code.replaceWith(chipSlot(id));
    }
  });
}

/** Gives code blocks a header, tables a box to scroll in, and numbered lists the room for their numbers. */
export function dressBlocks(html: string): string {
  if (!/<(?:pre|table|ol)\b/.test(html)) return html;
  return rewrite(html, (root) => {
    root.querySelectorAll("pre").forEach(wrapCodeBlock);
    root.querySelectorAll("table").forEach(wrapTable);
    root.querySelectorAll("ol").forEach(makeRoomForNumbers);
  });
}

function wrapCodeBlock(pre: HTMLPreElement): void {
  if (pre.closest(".code-block-wrapper")) return;
  const language = /language-([\w-]+)/.exec(pre.querySelector("code")?.className ?? "")?.[1];
  const wrapper = element("div", "code-block-wrapper");
  const header = element("div", "code-block-header");
  const button = element("button", "copy-button", translate("widgets.message.copy"));
  button.setAttribute("type", "button");
  header.append(element("span", "cut", language ?? "text"), button);
  if (language) wrapper.dataset.language = language;
  pre.replaceWith(wrapper);
  wrapper.append(header, pre);
}

function wrapTable(table: HTMLTableElement): void {
  const box = Object.assign(element("div", "table-box"), { tabIndex: 0 });
  table.replaceWith(box);
  box.append(table);
}

/** The usual indent holds two digits, and would show the hundredth step as "00". */
function makeRoomForNumbers(list: HTMLOListElement): void {
  const digits = String(Math.abs(list.start) + list.childElementCount - 1).length;
  if (digits > 2) list.style.paddingInlineStart = `${digits + 1}ch`;
}

function element(tag: string, className: string, textContent = ""): HTMLElement {
  return Object.assign(document.createElement(tag), { className, textContent });
}

function linkTo(href: string, textContent: string): HTMLElement {
  const link = document.createElement("a");
  return Object.assign(link, { href, textContent, target: "_blank", rel: "noopener noreferrer" });
}

function chipSlot(id: string): HTMLElement {
  const slot = document.createElement("span");
  slot.dataset.idChip = id;
  return slot;
}

function rewrite(html: string, change: (root: DocumentFragment) => void): string {
  const template = document.createElement("template");
  template.innerHTML = html;
  change(template.content);
  return template.innerHTML;
}

function proseTexts(parent: Node): Text[] {
  return [...parent.childNodes].flatMap((node) => {
    if (node instanceof Text) return [node];
    return ["A", "CODE", "PRE"].includes(node.nodeName) ? [] : proseTexts(node);
  });
}

function replaceRuns<Run extends { start: number; end: number }>(
  node: Text,
  runs: readonly Run[],
  draw: (run: Run) => Node,
): void {
  if (runs.length === 0) return;
  const pieces = document.createDocumentFragment();
  let at = 0;
  for (const run of runs) {
    pieces.append(node.data.slice(at, run.start), draw(run));
    at = run.end;
  }
  pieces.append(node.data.slice(at));
  node.replaceWith(pieces);
}
