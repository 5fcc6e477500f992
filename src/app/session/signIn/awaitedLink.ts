import type { MatrixClient } from "matrix-js-sdk";
import { tabStorage } from "../../storage/quietStorage.ts";
import { isRecord } from "../../values/isRecord.ts";
import { withEmailTimeoutRetry } from "./emailTimeout.ts";

/*
 * Who signs up or sets a new password by e-mail opens a link in their mail, and phones drop the page meanwhile. What it
 * takes to go on stays with the tab; the password doesn't, and is asked for once more.
 */

type Purpose = "signUp" | "newPassword";

interface AwaitedLink {
  email: string;
  /** Of a sign-up. */
  name?: string;
  /** The server's, in which the earlier steps are done: an invite code, for one, can't be used a second time. */
  session?: string;
  sid: string;
  secret: string;
  /** How many mails the server was asked for. It sends another only for a higher number. */
  mails: number;
}

export interface SentLink {
  /** Shows the server that the link was opened. */
  proof: { sid: string; client_secret: string };
  sendAgain: () => Promise<void>;
}

const keyOf = (purpose: Purpose) => `wyndlark.awaitedLink.${purpose}`;
const textOrNone = (value: unknown) => (typeof value === "string" ? value : undefined);

/** A link that a page before this one has sent. */
export function leftLink(purpose: Purpose): AwaitedLink | undefined {
  const kept = tabStorage.readJSON(keyOf(purpose));
  if (!isRecord(kept) || kept.page === performance.timeOrigin) return undefined;
  const [email, sid, secret] = [kept.email, kept.sid, kept.secret].map(textOrNone);
  if (!email || !sid || !secret) return undefined;
  return {
    email,
    sid,
    secret,
    name: textOrNone(kept.name),
    session: textOrNone(kept.session),
    mails: Number(kept.mails),
  };
}

export const forgetLink = (purpose: Purpose): void => tabStorage.remove(keyOf(purpose));

/** Sends a link to the address, or goes on with the one that an earlier page has sent there. */
export async function sendLink(
  client: MatrixClient,
  purpose: Purpose,
  about: Pick<AwaitedLink, "email" | "name" | "session">,
): Promise<SentLink> {
  const left = leftLink(purpose);
  const isLeft = left?.email === about.email;
  const secret = isLeft ? left.secret : client.generateClientSecret();
  let mails = isLeft ? left.mails : 0;
  const ask = (mail: number) =>
    purpose === "signUp"
      ? client.requestRegisterEmailToken(about.email, secret, mail)
      : client.requestPasswordEmailToken(about.email, secret, mail);
  const send = () => withEmailTimeoutRetry(() => ask((mails += 1)));

  const { sid } = isLeft ? left : await send();
  const proof = { sid, client_secret: secret };
  const keep = () =>
    tabStorage.writeJSON(keyOf(purpose), { ...about, sid: proof.sid, secret, mails, page: performance.timeOrigin });
  keep();
  const sendAgain = async () => {
    // Another one than before where the server has used that up, and the page never heard of it.
    proof.sid = (await send()).sid;
    keep();
  };
  return { proof, sendAgain };
}
