/*
 * Gathers the English texts of each area into one object and derives from it the type of the keys
 * that translate() accepts. A text added to an area thus becomes a valid key without further
 * declaration.
 */
import { agents } from "./en/agents.ts";
import { app } from "./en/app.ts";
import { auth } from "./en/auth.ts";
import { chats } from "./en/chats.ts";
import { common } from "./en/common.ts";
import { contacts } from "./en/contacts.ts";
import { goals } from "./en/goals.ts";
import { invitations } from "./en/invitations.ts";
import { safety } from "./en/safety.ts";
import { settings } from "./en/settings.ts";
import { share } from "./en/share.ts";
import { shared } from "./en/shared.ts";
import { widgets } from "./en/widgets.ts";

export const englishTexts = {
  common,
  agents,
  auth,
  chats,
  widgets,
  settings,
  contacts,
  shared,
  app,
  goals,
  invitations,
  safety,
  share,
};

/**
 * Maps each key to its dotted path, then indexes the result to get a union: { common: { tryAgain:
 * string } } gives "common.tryAgain".
 */
type Leaves<Texts, Prefix extends string = ""> = {
  [Key in keyof Texts & string]: Texts[Key] extends string ? `${Prefix}${Key}` : Leaves<Texts[Key], `${Prefix}${Key}.`>;
}[keyof Texts & string];

/**
 * "widgets.thread.replies_other" also admits "widgets.thread.replies", the name that callers pass
 * together with a count.
 */
type WithPluralNames<Key extends string> = Key | (Key extends `${infer Name}_other` ? Name : never);

/** Every key of the catalogue, and the bare name of every plural pair. */
export type TextKey = WithPluralNames<Leaves<typeof englishTexts>>;
