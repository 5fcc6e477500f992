/*
 * Decides whether a message mentions a user, by default also when it calls on the whole room.
 * Declared mentions settle it. Otherwise the HTML is searched for a link to the user, then the
 * body for their ID or name after an "@", and last the HTML, or the body if there is none, for a
 * call on everyone. Only answers read from the text are remembered, one for each content object.
 */
import { escapeRegExp } from "../../../app/values/escapeRegExp.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { localPartOf } from "../../people/shortUserId.ts";
import { mentionsEveryone, NAME_END } from "./mentionsEveryone.ts";
import { unquotedWords } from "./unquotedWords.ts";

type Content = Readonly<Record<string, unknown>>;

/** Every recount asks about the same messages again. An edit or a decryption brings a new content. */
const lastAnswers = new WeakMap<Content, { question: string; answer: boolean }>();

/** Whether a message mentions a user. What the sender declares decides; without that, the text does. */
export function mentionsUser(
  content: Content | undefined,
  userId: string | null | undefined,
  displayName?: string | null,
  includeRoom = true,
): boolean {
  // An edit can put anything in the place of a content.
  if (!isRecord(content) || !userId) return false;
  const declared = content["m.mentions"];
  if (isRecord(declared)) {
    if (includeRoom && declared.room === true) return true;
    return Array.isArray(declared.user_ids) && declared.user_ids.includes(userId);
  }
  const question = `${includeRoom} ${userId} ${displayName ?? ""}`;
  const last = lastAnswers.get(content);
  if (last?.question === question) return last.answer;
  const answer = textMentions(content, userId, displayName ?? "", includeRoom);
  lastAnswers.set(content, { question, answer });
  return answer;
}

function textMentions(content: Content, userId: string, displayName: string, includeRoom: boolean): boolean {
  const html = typeof content.formatted_body === "string" ? content.formatted_body : "";
  const body = typeof content.body === "string" ? content.body : "";
  // Comes before the look for an "@", since the words of a link may be just "him".
  if (html && linksTo(html, userId)) return true;
  if (!body.includes("@")) return false;
  if (namesOneOf(body, [userId, localPartOf(userId), displayName])) return true;
  if (!includeRoom || !/@(?:all|room)/i.test(html || body)) return false;
  return mentionsEveryone(html || unquotedWords(body), true);
}

function linksTo(html: string, userId: string): boolean {
  const spellings = [userId, encodeURIComponent(userId)].map(escapeRegExp).join("|");
  return new RegExp(String.raw`matrix\.to/#/(?:${spellings})(?![\w.:%-])`, "i").test(html);
}

function namesOneOf(body: string, names: readonly string[]): boolean {
  // An empty display name has to go: as an empty alternative it would match a bare "@".
  const patterns = names.filter((name) => name.length > 1).map((name) => escapeRegExp(name.replace(/^@/, "")));
  return new RegExp(String.raw`(?:^|[^\w@.])@(?:${patterns.join("|")})${NAME_END}`, "i").test(body);
}
