/*
 * Gathers the Chinese texts under the same groups as the English ones. The English catalogue is
 * imported as a type only, so loading this module doesn't run it.
 */
import type { englishTexts } from "./catalogue.ts";
import type { SameKeys } from "./sameKeys.ts";
import { agents } from "./zh/agents.ts";
import { app } from "./zh/app.ts";
import { auth } from "./zh/auth.ts";
import { chats } from "./zh/chats.ts";
import { common } from "./zh/common.ts";
import { contacts } from "./zh/contacts.ts";
import { goals } from "./zh/goals.ts";
import { invitations } from "./zh/invitations.ts";
import { safety } from "./zh/safety.ts";
import { settings } from "./zh/settings.ts";
import { share } from "./zh/share.ts";
import { shared } from "./zh/shared.ts";
import { widgets } from "./zh/widgets.ts";

/**
 * Keep the groups in the order of englishTexts: the type accepts any order, but the catalogue test
 * compares the keys one after the other.
 */
export const chineseTexts: SameKeys<typeof englishTexts> = {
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
