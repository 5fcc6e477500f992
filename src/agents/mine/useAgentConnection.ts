/*
 * Tells whether an agent is connected, as a value that React components can subscribe to. For a
 * signed-in agent it combines the presence that the client follows with answers it requests
 * itself, and passes on only real changes. For one not signed in, it watches for a first sign of
 * presence and then reloads the user's agents. Until the client is ready it gives a fixed value
 * and follows nothing.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { useMemo, useSyncExternalStore } from "react";
import { shallow } from "zustand/shallow";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { onPresence, presenceOf } from "../../app/ui/usePresence.ts";
import { fewAtATime } from "../../app/waiting/fewAtATime.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { agentStatusText } from "../../model/agents/status/agentStatusText.ts";
import { translate } from "../../text/translate.ts";

export interface AgentConnection {
  kind: "not-signed-in" | "connected" | "offline";
  /** What to show for it. */
  text: string;
}

const ASK_AGAIN_MS = 15_000;
/** A page full of agents would else ask for all in one go, before it is painted. */
const askInTurn = fewAtATime(4);

/**
 * Shared objects, because `useSyncExternalStore` compares what `read` returns by identity.
 */
const NOT_SIGNED_IN: AgentConnection = { kind: "not-signed-in", text: translate("agents.connection.notSignedIn") };
const CONNECTED: AgentConnection = { kind: "connected", text: translate("agents.connection.connected") };
const OFFLINE = connectionOf("offline", undefined);
const NOBODY = { subscribe: () => () => {}, read: () => OFFLINE };

/** Whether one of the user's agents runs. */
export function useAgentConnection(userId: string, signedIn: boolean): AgentConnection {
  const clientReady = useSessionStore((state) => state.clientReady);
  const client = clientReady ? getClient() : undefined;
  // Memoized, since a new `subscribe` at each render would make React subscribe anew and ask the
  // server again.
  const { subscribe, read } = useMemo(() => {
    if (!signedIn) return client ? awaitFirstConnection(client, userId) : { ...NOBODY, read: () => NOT_SIGNED_IN };
    return client ? followConnection(client, userId) : NOBODY;
  }, [client, userId, signedIn]);
  return useSyncExternalStore(subscribe, read);
}

/** The server is asked too: it is slow to tell by itself that somebody came or went. */
function followConnection(client: MatrixClient, userId: string) {
  let asked: { state: string; since?: number; followed: unknown } | undefined;
  let connection = readNow();

  function readNow(): AgentConnection {
    const user = client.getUser(userId);
    // An answer counts only while the presence event is still the one seen when asking. Once a
    // newer event has come, that one decides.
    if (asked && asked.followed === user?.events.presence) return connectionOf(asked.state, asked.since);
    const now = Date.now();
    const { state, lastActiveAgo } = user ? presenceOf(user, now) : { state: "offline" };
    return connectionOf(state, lastActiveAgo === undefined ? undefined : now - lastActiveAgo);
  }

  function subscribe(changed: () => void): () => void {
    const update = () => {
      const next = readNow();
      // Keeps the old object where kind and text are the same, which spares a render.
      if (shallow(connection, next)) return;
      connection = next;
      changed();
    };
    const ask = async () => {
      // While connected, no request goes out, and only a presence update can change the value.
      if (connection.kind === "connected") return;
      // Taken before the request, so that an event arriving meanwhile outdates the answer.
      const followed = client.getUser(userId)?.events.presence;
      const answer = await client.getPresence(userId).catch(() => undefined);
      if (!answer) return;
      const { presence: state, last_active_ago: ago } = answer;
      asked = { state, since: ago === undefined ? undefined : Date.now() - ago, followed };
      update();
    };
    const stopFollowing = onPresence(client, userId, update);
    // Catches what changed between the first render and this subscription.
    update();
    const stopAsking = askAgainAndAgain(ask);
    return () => {
      stopFollowing();
      stopAsking();
    };
  }

  return { subscribe, read: () => connection };
}

function askAgainAndAgain(ask: () => Promise<void>): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stopped = false;
  // The next timer starts only when the last request is done, so requests for one agent don't
  // overlap.
  const askNow = async () => {
    await askInTurn(async () => {
      // The component may have gone while this waited for its turn.
      if (!stopped) await ask();
    });
    if (!stopped) timer = setTimeout(() => void askNow(), ASK_AGAIN_MS);
  };
  void askNow();
  return () => {
    stopped = true;
    clearTimeout(timer);
  };
}

/** An agent that shows itself has been signed in since the list was loaded. */
function awaitFirstConnection(client: MatrixClient, userId: string) {
  let wasHere = false;
  function look(): void {
    const isHere = (client.getUser(userId)?.presence ?? "offline") !== "offline";
    // Loads once for each change from offline to here, not at each presence update.
    if (isHere && !wasHere) void useMyAgentsStore.getState().load();
    wasHere = isHere;
  }
  function subscribe(): () => void {
    look();
    return onPresence(client, userId, look);
  }
  return { subscribe, read: () => NOT_SIGNED_IN };
}

function connectionOf(state: string, since: number | undefined): AgentConnection {
  // Any state but "offline" counts as connected, "unavailable" too.
  if (state !== "offline") return CONNECTED;
  return { kind: "offline", text: agentStatusText({ kind: "offline", since }) };
}
