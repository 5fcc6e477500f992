/*
 * Tells whether the user follows a thread, and lets them switch it. The answer is worked out on
 * each render from the saved choice, the root's sender, the topic's owner and the replies, then
 * held against the current time. A toggle shows at once as a wish that overrides the saved choice,
 * and the wish is dropped when the request ends, whether it succeeded or failed.
 */
import { ClientEvent } from "matrix-js-sdk";
import { useEffect, useState, useSyncExternalStore } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { clientFor } from "../../../app/client/sending/clientFor.ts";
import { useNow } from "../../../app/waiting/useNow.ts";
import { followsUntil, getThreadFollow, type ThreadFollowChoice } from "../../../model/threads/unread/threadFollows.ts";
import { useTopic } from "../../../model/topics/useTopics.ts";
import { setThreadFollow } from "../../../notifications/threads/changeThreadFollow.ts";
import type { ThreadRows } from "./useThreadRows.ts";

const UNFOLLOWED_NOTE_MS = 4000;

interface Following {
  /** Among two people every reply concerns both, so there is nothing to choose. */
  offered: boolean;
  following: boolean;
  /**
   * Ends after UNFOLLOWED_NOTE_MS, or sooner if the user follows again or the request fails.
   */
  justUnfollowed: boolean;
  toggle(): void;
}

/**
 * Kept outside the hook, as React subscribes anew whenever it gets another function. The client is
 * held on to, so the listener is taken off the same one it was put on.
 */
function watchAccount(onChange: () => void): () => void {
  const client = getClient();
  client?.on(ClientEvent.AccountData, onChange);
  return () => client?.off(ClientEvent.AccountData, onChange);
}

export function useFollowing(roomId: string, rootId: string, { root, replies }: ThreadRows): Following {
  const client = getClient();
  const saved = useSyncExternalStore(watchAccount, () => client && getThreadFollow(client, rootId));
  /** Shown until the account has it, or hasn't taken it. */
  const [wish, setWish] = useState<{ choice: ThreadFollowChoice }>();
  const [justUnfollowed, setJustUnfollowed] = useState(false);
  const now = useNow();

  useEffect(() => {
    const timer = justUnfollowed ? setTimeout(() => setJustUnfollowed(false), UNFOLLOWED_NOTE_MS) : undefined;
    return () => clearTimeout(timer);
  }, [justUnfollowed]);

  const followedUntil = followsUntil({
    choice: wish?.choice ?? saved,
    rootSender: root?.sender,
    owner: useTopic(roomId, rootId)?.owner,
    replies: replies.map(({ sender, timestamp }) => ({ sender, ts: timestamp })),
    me: client?.getUserId() ?? "",
  });
  // The end itself still counts: with followedUntil at 1000 the thread is followed at 1000, but
  // not at 1001.
  const following = now <= followedUntil;

  function toggle(): void {
    // A new object for each toggle, so its identity tells whether it is still the latest wish.
    // After a quick off and on, the end of the first request leaves the second wish in place.
    const own = { choice: following ? "off" : "on" } as const;
    setWish(own);
    setJustUnfollowed(following);
    clientFor(roomId)
      .then((client) => setThreadFollow(client, rootId, own.choice))
      .catch((error: unknown) => {
        console.warn("[ThreadSidebar] Couldn't change following:", error);
        setJustUnfollowed(false);
      })
      .finally(() => setWish((latest) => (latest === own ? undefined : latest)));
  }

  return { offered: (client?.getRoom(roomId)?.getJoinedMemberCount() ?? 0) > 2, following, justUnfollowed, toggle };
}
