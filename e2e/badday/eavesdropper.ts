import { once } from "node:events";
import { type AddressInfo, connect, createServer } from "node:net";
import { pipeline } from "node:stream";

export interface Eavesdropper {
  /** The address to open. */
  origin: string;
  /** Whatever reached the front with the secret in it: addresses, headers and bodies alike. */
  heard: readonly string[];
  stop(): void;
}

const SHOWN_CHARS = 400;

/** Stands on the line between the browsers and the front, and looks for a word that must never come by in clear. */
export async function startEavesdropper(frontPort: number, secret: string): Promise<Eavesdropper> {
  const heard: string[] = [];
  const server = createServer((browser) => {
    const front = connect(frontPort, "127.0.0.1");
    let before = "";
    browser.on("data", (bytes) => {
      const text = before + bytes.toString("latin1");
      const at = text.indexOf(secret);
      if (at >= 0) heard.push(text.slice(Math.max(0, at - SHOWN_CHARS), at + SHOWN_CHARS));
      before = text.slice(1 - secret.length);
    });
    // A connection that breaks on one side breaks on the other.
    pipeline(browser, front, () => browser.destroy());
    pipeline(front, browser, () => front.destroy());
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  return {
    origin: `http://localhost:${(server.address() as AddressInfo).port}`,
    heard,
    stop: () => void server.close(),
  };
}
