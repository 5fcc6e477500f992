import { HTTPError, type MatrixClient } from "matrix-js-sdk";
import { useEffect, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { type ContactEntry, readContactEntry } from "../../model/people/contactEntry.ts";
import { useContactsStore } from "../../model/people/contactsStore.ts";

interface ProfileAnswer {
  /** After a failure, only the ID. */
  profile: ContactEntry;
  failure?: { httpStatus?: number; errcode?: unknown };
}

/** Never fails. */
export async function loadContactProfile(client: MatrixClient, userId: string): Promise<ProfileAnswer> {
  try {
    const { displayname, avatar_url: avatarUrl } = await client.getProfileInfo(userId);
    return { profile: readContactEntry(userId, displayname, avatarUrl) };
  } catch (error) {
    console.warn("Could not fetch profile, using defaults:", error);
    return { profile: { userId, displayName: userId }, failure: error instanceof HTTPError ? error : {} };
  }
}

/** Somebody's profile, asked for once it is known whether they are a contact. Another `attempt` asks again. */
export function useContactProfile(userId: string, attempt: number): ProfileAnswer | undefined {
  const loaded = useContactsStore((state) => state.loaded);
  const question = `${attempt} ${userId}`;
  const [answered, setAnswered] = useState<{ question: string; answer: ProfileAnswer }>();
  useEffect(() => {
    const client = getClient();
    if (!loaded || !client) return undefined;
    let wanted = true;
    void loadContactProfile(client, userId).then((answer) => wanted && setAnswered({ question, answer }));
    return () => {
      wanted = false;
    };
  }, [loaded, userId, question]);
  return answered?.question === question ? answered.answer : undefined;
}
