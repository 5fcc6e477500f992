/*
 * Plays two sign-in providers on one local server, by the steps of an OAuth code flow. The form's
 * answer sends the browser back with a code, the code is exchanged for a token, and the token
 * fetches the person. Codes and tokens share one map in memory, so a restart forgets them all.
 */
import { randomBytes } from "node:crypto";
import type { IncomingMessage, ServerResponse } from "node:http";
import { readBody } from "../front/readBody.ts";
import { startLocalServer } from "../localServer.ts";
import { whoAreYouPage } from "./whoAreYouPage.ts";

interface Providers {
  /** Below it lie "/google" and "/apple". */
  url: string;
  stop(): Promise<void>;
}

interface Person {
  sub: string;
  name: string;
  email: string;
}

const FORM_LIMIT = 16 * 1024;
const MOST_HANDED_OUT = 200;

/**
 * Stand-ins for the sign-in providers "google" and "apple". They believe whatever name and e-mail address they are
 * told; one address is one person.
 */
export async function startProviders(): Promise<Providers> {
  /** Whom a code or a token of ours stands for. */
  const people = new Map<string, Person>();
  // A Map keeps the order of insertion, so its first key is the oldest. The 201st entry pushes out
  // the first, whether that was a code or a token.
  const handOut = (person: Person) => {
    const key = randomBytes(18).toString("base64url");
    people.set(key, person);
    const [oldest] = people.keys();
    if (oldest && people.size > MOST_HANDED_OUT) people.delete(oldest);
    return key;
  };

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(request.url ?? "/", "http://provider");
    // "/google/token" splits into an empty piece, "google" and "token".
    const [, provider = "", step] = url.pathname.split("/");
    const isKnown = provider === "google" || provider === "apple";
    const form = new URLSearchParams(String(await readBody(request, FORM_LIMIT)));

    if (isKnown && step === "authorize" && request.method === "GET") {
      response.writeHead(200, { "Content-Type": "text/html; charset=utf-8" });
      response.end(whoAreYouPage(provider));
    } else if (isKnown && step === "authorize") {
      const email = (form.get("email") ?? "").trim().toLowerCase();
      // Throws when the address to return to is missing or isn't a full one, which ends in the 400
      // below.
      const back = new URL(url.searchParams.get("redirect_uri") ?? "");
      back.searchParams.set("state", url.searchParams.get("state") ?? "");
      back.searchParams.set("code", handOut({ sub: email, name: form.get("name") ?? "", email }));
      // After a 303 the browser fetches the next page with GET, and doesn't post the form again.
      response.writeHead(303, { Location: back.href }).end();
    } else if (isKnown && step === "token") {
      const code = form.get("code") ?? "";
      const person = people.get(code);
      // A code works once. The token given for it stays good for repeated calls until newer
      // entries push it out.
      people.delete(code);
      const reply = person ? { access_token: handOut(person), token_type: "Bearer" } : { error: "invalid_grant" };
      sendReply(response, person ? 200 : 400, reply);
    } else if (isKnown && step === "userinfo") {
      const person = people.get(request.headers.authorization?.replace(/^Bearer /, "") ?? "");
      sendReply(response, person ? 200 : 401, person ?? {});
    } else {
      response.writeHead(404).end();
    }
  }

  const { port, open, stop } = await startLocalServer();
  open((request, response) => {
    answer(request, response).catch(() => response.writeHead(400).end());
  });
  return { url: `http://localhost:${port}`, stop };
}

function sendReply(response: ServerResponse, status: number, reply: object): void {
  response.writeHead(status, { "Content-Type": "application/json" }).end(JSON.stringify(reply));
}
