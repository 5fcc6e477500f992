import { EventEmitter, once } from "node:events";
import { createServer, type Socket } from "node:net";
import { createInterface } from "node:readline";
import { type Mail, readMail } from "./readMail.ts";

export interface Mailbox {
  port: number;
  /** The latest mails, oldest first. */
  mails: readonly Mail[];
  /** The latest mail to somebody; waits for it if none has come. */
  mailTo(address: string): Promise<Mail>;
  stop(): Promise<void>;
}

const KEPT_MAILS = 500;
const CONVERSATION_LIMIT = 256 * 1024;

/** A mail server that accepts everything and sends nothing on. */
export async function startMailbox(onMail?: (mail: Mail) => void): Promise<Mailbox> {
  const mails: Mail[] = [];
  const arrivals = new EventEmitter<{ mail: [] }>();
  const server = createServer((socket) =>
    receiveMails(socket, (mail) => {
      mails.push(mail);
      if (mails.length > KEPT_MAILS) mails.shift();
      onMail?.(mail);
      arrivals.emit("mail");
    }).catch(() => socket.destroy()),
  );
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  const address = server.address();
  return {
    port: typeof address === "object" && address ? address.port : 0,
    mails,
    async mailTo(person) {
      for (;;) {
        const mail = mails.findLast(({ to }) => to.includes(person.toLowerCase()));
        if (mail) return mail;
        await once(arrivals, "mail");
      }
    },
    async stop() {
      server.close();
    },
  };
}

/** The receiving side of one SMTP conversation. */
async function receiveMails(socket: Socket, keep: (mail: Mail) => void): Promise<void> {
  const say = (line: string) => socket.write(`${line}\r\n`);
  socket.on("error", () => socket.destroy());
  socket.on("data", () => socket.bytesRead > CONVERSATION_LIMIT && socket.destroy());
  let greeted = false;
  let recipients: string[] = [];
  let content: string[] | undefined;

  say("220 localhost");
  for await (const line of createInterface({ input: socket, crlfDelay: Infinity })) {
    // A web page can send a request here whose body reads like a mail, and name the method as it likes.
    greeted ||= /^(EHLO|HELO) \S+$/i.test(line);
    if (!greeted) return void socket.destroy();
    if (content && line !== ".") {
      // A line that begins with a dot travels with a second one before it.
      content.push(line.replace(/^\./, ""));
      continue;
    }
    if (content) {
      keep(readMail(recipients, content.join("\r\n")));
      content = undefined;
      recipients = [];
      say("250 Kept");
      continue;
    }
    const command = line.slice(0, 4).toUpperCase();
    const recipient = /^RCPT TO:\s*<([^>]+)>/i.exec(line)?.[1];
    if (recipient) recipients.push(recipient.toLowerCase());
    if (command === "DATA") content = [];
    say(command === "DATA" ? "354 Go on" : command === "QUIT" ? "221 Bye" : "250 OK");
    if (command === "QUIT") socket.end();
  }
}
