/*
 * Gives readMail whole mails as text and checks what comes out: recipients, subject, links and
 * text. The same link is packed plainly, in base64 within a multipart mail, and in
 * quoted-printable, and has to come out the same.
 */
import { expect, it } from "vitest";
import { readMail } from "./readMail.ts";

const LINK = "http://localhost:8008/confirm?token=a=b&sid=1";

// In the last case the link travels as "tok=", a line break, then "en=3Da=3Db". Joining the lines
// and then decoding gives "token=a=b" again.
it.each([
  ["plain", `Subject: Hi\r\n\r\nOpen ${LINK}\r\n\r\nBye`],
  [
    "packed into parts, as the homeserver sends it",
    [
      "Subject: Hi",
      'Content-Type: multipart/alternative;\r\n boundary="==1=="',
      "",
      "--==1==",
      'Content-Type: text/plain; charset="utf8"',
      "Content-Transfer-Encoding: base64",
      "",
      Buffer.from(`Open ${LINK}\n\nBye`).toString("base64"),
      "--==1==",
      "Content-Type: text/html",
      "",
      "<p>Open</p>",
      "--==1==--",
    ].join("\r\n"),
  ],
  [
    "quoted-printable",
    `Subject: Hi\r\nContent-Transfer-Encoding: quoted-printable\r\n\r\nOpen ${LINK.replaceAll("=", "=3D").replace("token", "tok=\r\nen")} Bye`,
  ],
])("finds the link in a mail that is %s", (_, source) => {
  const mail = readMail(["alice@example.org"], source);
  expect(mail).toMatchObject({ to: ["alice@example.org"], subject: "Hi", links: [LINK] });
  expect(mail.text).toContain("Bye");
});

it("keeps nothing that commands a terminal", () => {
  const body = Buffer.from(`Open ${LINK}\u001b]0;mine\u0007`).toString("base64");
  // Base64 hides the control characters of the body until it is decoded, so they have to be taken
  // out after that. What is printable behind them stays and, with no space between, becomes part
  // of the link.
  const source = `Subject: Hi\u009b2J\r\nContent-Transfer-Encoding: base64\r\n\r\n${body}`;
  expect(readMail(["ann\u001b[2J@example.org"], source)).toMatchObject({
    to: ["ann[2J@example.org"],
    subject: "Hi2J",
    links: [`${LINK}]0;mine`],
  });
});
