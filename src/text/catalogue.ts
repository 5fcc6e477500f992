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
import type { SameKeys } from "./sameKeys.ts";
import { agents as agentsZh } from "./zh/agents.ts";
import { app as appZh } from "./zh/app.ts";
import { auth as authZh } from "./zh/auth.ts";
import { chats as chatsZh } from "./zh/chats.ts";
import { common as commonZh } from "./zh/common.ts";
import { contacts as contactsZh } from "./zh/contacts.ts";
import { goals as goalsZh } from "./zh/goals.ts";
import { invitations as invitationsZh } from "./zh/invitations.ts";
import { safety as safetyZh } from "./zh/safety.ts";
import { settings as settingsZh } from "./zh/settings.ts";
import { share as shareZh } from "./zh/share.ts";
import { shared as sharedZh } from "./zh/shared.ts";
import { widgets as widgetsZh } from "./zh/widgets.ts";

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

export const chineseTexts: SameKeys<typeof englishTexts> = {
  common: commonZh,
  agents: agentsZh,
  auth: authZh,
  chats: chatsZh,
  widgets: widgetsZh,
  settings: settingsZh,
  contacts: contactsZh,
  shared: sharedZh,
  app: appZh,
  goals: goalsZh,
  invitations: invitationsZh,
  safety: safetyZh,
  share: shareZh,
};

type Leaves<Texts, Prefix extends string = ""> = {
  [Key in keyof Texts & string]: Texts[Key] extends string ? `${Prefix}${Key}` : Leaves<Texts[Key], `${Prefix}${Key}.`>;
}[keyof Texts & string];

type WithPluralNames<Key extends string> = Key | (Key extends `${infer Name}_other` ? Name : never);

/** Every key of the catalogue, and the bare name of every plural pair. */
export type TextKey = WithPluralNames<Leaves<typeof englishTexts>>;
