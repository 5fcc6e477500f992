import { previewSizeLimit } from "../../../model/files/fileKinds.ts";

/** Indenting grows with the square of the depth: a small file of brackets would become gigabytes of spaces. */
const MAX_RESULT_CHARS = 4 * previewSizeLimit("code");

/** In valid JSON: the start of a string, an empty object or list, a mark, or a number or word. */
const TOKEN = /"|\{\s*\}|\[\s*\]|[{}[\],:]|[^\s{}[\],:"]+/g;

/**
 * JSON indented by two spaces, else the text as it is. It works on the source: parsed and written again, long numbers
 * would be rounded and of two equal keys one would vanish.
 */
export function prettyPrintJson(text: string): string {
  try {
    JSON.parse(text);
  } catch {
    return text;
  }
  const tokens = new RegExp(TOKEN);
  let result = "";
  let depth = 0;
  const newLine = () => `\n${"  ".repeat(depth)}`;

  for (let found = tokens.exec(text); found; found = tokens.exec(text)) {
    const [token] = found;
    if (token === '"') {
      tokens.lastIndex = endOfString(text, found.index);
      result += text.slice(found.index, tokens.lastIndex);
    } else if (token === "{" || token === "[") {
      depth += 1;
      result += token + newLine();
    } else if (token === "}" || token === "]") {
      depth -= 1;
      result += newLine() + token;
    } else if (token === ",") result += token + newLine();
    else if (token === ":") result += ": ";
    else result += token.replace(/\s+/, "");
    if (result.length > MAX_RESULT_CHARS) return text;
  }
  return result;
}

function endOfString(text: string, start: number): number {
  let at = start + 1;
  while (text[at] !== '"') at += text[at] === "\\" ? 2 : 1;
  return at + 1;
}
