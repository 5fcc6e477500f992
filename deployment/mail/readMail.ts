export interface Mail {
  to: string[];
  subject: string;
  text: string;
  /** The addresses in the text, in their order. */
  links: string[];
}

/** Reads a mail as a person would: its subject and its plain text. */
export function readMail(to: string[], source: string): Mail {
  const { headers } = splitPart(source);
  const text = printable(plainText(source) ?? "");
  return {
    to: to.map(printable),
    subject: printable(headers.get("subject") ?? ""),
    text,
    links: text.match(/https?:\/\/[^\s<>"]+/g) ?? [],
  };
}

/** Mails are shown on a terminal, which some characters command. */
function printable(text: string): string {
  return text.replaceAll(/[^\P{Cc}\r\n\t]/gu, "");
}

/** The first part of plain text, however deep it lies. */
function plainText(part: string): string | undefined {
  const { headers, body } = splitPart(part);
  const type = headers.get("content-type") ?? "text/plain";
  const boundary = /^multipart\/.*boundary="?([^";]+)"?/is.exec(type)?.[1];
  if (boundary) {
    const parts = body.split(`--${boundary}`).slice(1, -1);
    return parts.map((inner) => plainText(inner.trimStart())).find((text) => text !== undefined);
  }
  return /^text\/plain/i.test(type) ? decode(body, headers.get("content-transfer-encoding")) : undefined;
}

function splitPart(part: string): { headers: Map<string, string>; body: string } {
  const [head = "", ...rest] = part.split(/\r?\n\r?\n/);
  const unfolded = head.replaceAll(/\r?\n[ \t]+/g, " ");
  const headers = new Map(
    [...unfolded.matchAll(/^([^:\s]+):[ \t]*(.*?)\r?$/gm)].map(([, name = "", value = ""]) => [
      name.toLowerCase(),
      value,
    ]),
  );
  return { headers, body: rest.join("\n\n") };
}

function decode(body: string, encoding = ""): string {
  if (/base64/i.test(encoding)) return Buffer.from(body, "base64").toString();
  if (!/quoted-printable/i.test(encoding)) return body;
  const joined = body.replaceAll(/=\r?\n/g, "");
  const bytes = joined.replaceAll(/=([0-9A-F]{2})/gi, (_, hex: string) =>
    String.fromCharCode(Number.parseInt(hex, 16)),
  );
  return Buffer.from(bytes, "latin1").toString();
}
