/*
 * Asks for a profile and brings success and failure into one shape: a contact entry, with
 * `failure` beside it when there was one. The same question from profileOf can be put once, as a
 * promise, or from a component, as a hook.
 */
import { HTTPError } from "matrix-js-sdk";
import { answers, useAnswer } from "../../app/client/answers.ts";
import { type ContactEntry, readContactEntry } from "../../model/people/contactEntry.ts";
import { useContactsStore } from "../../model/people/contactsStore.ts";
import { profileOf } from "../../model/people/profileOf.ts";

interface ProfileAnswer {
  /** After a failure, only the ID. */
  profile: ContactEntry;
  failure?: { httpStatus?: number; errcode?: unknown };
}

/** Never fails. */
export function loadContactProfile(userId: string): Promise<ProfileAnswer> {
  // A rejection goes to the second callback and comes back as an answer, so callers look at
  // `failure` instead of catching.
  return answers.query({ ...profileOf(userId), staleTime: 0, retry: false }).then(
    ({ name, avatarUrl }) => ({ profile: readContactEntry(userId, name, avatarUrl) }),
    (error: unknown) => withoutProfile(userId, error),
  );
}

/** Somebody's profile, asked for once it is known whether they are a contact. Another `attempt` asks again. */
export function useContactProfile(userId: string, attempt: number): ProfileAnswer | undefined {
  const loaded = useContactsStore((state) => state.loaded);
  // The attempt is part of the key, so attempt 1 does not get what attempt 0 brought, its failure
  // included.
  const question = {
    ...profileOf(userId),
    queryKey: ["profile", userId, String(attempt)],
    staleTime: 0,
    enabled: loaded,
  };
  const { data, failureReason } = useAnswer(question);
  // Data goes before a failure. With neither the result is undefined, which also covers the time
  // before the contacts have loaded.
  if (data) return { profile: readContactEntry(userId, data.name, data.avatarUrl) };
  return failureReason ? withoutProfile(userId, failureReason) : undefined;
}

/**
 * An error that is no HTTPError becomes an empty object, which still counts as a failure because
 * callers test only whether it is there.
 */
const withoutProfile = (userId: string, error: unknown): ProfileAnswer => ({
  profile: { userId, displayName: userId },
  failure: error instanceof HTTPError ? error : {},
});
