import { translate } from "../../text/translate.ts";
import { highlightCode } from "./highlightCode.ts";

const COPIED_MS = 2000;

/** The code blocks of a drawn body show plain until their colours come. */
export function colourCodeBlocks(body: HTMLElement): void {
  for (const block of body.querySelectorAll<HTMLElement>(".code-block-wrapper[data-language]")) {
    const code = block.querySelector("code");
    // Colours take the place of all that is inside: a line break or a link there would be lost, and the height change.
    if (code?.childElementCount === 0) void colour(code, block.dataset.language ?? "");
  }
}

async function colour(code: HTMLElement, language: string): Promise<void> {
  const markup = await highlightCode(code.textContent, language, () => code.isConnected);
  if (markup !== undefined) code.innerHTML = markup;
}

/** For a click anywhere in a body. */
export async function copyCodeOnClick(target: EventTarget): Promise<void> {
  const button = target instanceof Element ? target.closest(".copy-button") : null;
  const pre = button?.closest(".code-block-wrapper")?.querySelector("pre");
  if (!button || !pre) return;
  try {
    await navigator.clipboard.writeText(pre.textContent);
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
