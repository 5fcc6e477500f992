import { translate } from "../../../text/translate.ts";
import { highlightCode } from "./highlightCode.ts";

const COPIED_MS = 2000;
/** Of one body. Every coloured piece is an element, and tens of thousands stop the page. */
const MAX_PIECES = 10_000;

/** The code blocks of a drawn body show plain until their colours come. */
export function colourCodeBlocks(body: HTMLElement): void {
  let room = MAX_PIECES;

  async function colour(code: HTMLElement, language: string): Promise<void> {
    const markup = await highlightCode(code.textContent, language, () => code.isConnected && room > 0);
    if (markup === undefined) return;
    room -= markup.split("<span").length;
    if (room >= 0) code.innerHTML = markup;
  }

  for (const block of body.querySelectorAll<HTMLElement>(".code-block-wrapper[data-language]")) {
    const code = block.querySelector("code");
    // Colours take the place of all that is inside: a line break or a link there would be lost, and the height change.
    if (code?.childElementCount === 0) void colour(code, block.dataset.language ?? "");
  }
}

/** For a click anywhere in a body. */
export async function copyCodeOnClick(target: EventTarget): Promise<void> {
  const button = target instanceof Element ? target.closest(".copy-button") : null;
  const pre = button?.closest(".code-block-wrapper")?.querySelector("pre");
  if (!button || !pre) return;
  try {
    // As it is shown: a line may also end in an element.
    // oxlint-disable-next-line unicorn/prefer-dom-node-text-content
    await navigator.clipboard.writeText(pre.innerText);
    label(button, "copied");
  } catch {
    label(button, "copyFailed");
  }
}

const resets = new WeakMap<Element, number>();

function label(button: Element, text: "copy" | "copied" | "copyFailed"): void {
  clearTimeout(resets.get(button));
  button.textContent = translate(`widgets.message.${text}`);
  button.classList.toggle("copied", text === "copied");
  if (text === "copied") resets.set(button, window.setTimeout(label, COPIED_MS, button, "copy"));
}
