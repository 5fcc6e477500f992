/*
 * Checks how `useAgentConnection` spreads its requests when ten agents are shown at once. Requests
 * are held back in a list until the test answers them, so that it can count how many are open
 * together. Timers are fake and move only when told to.
 */
import { createClient } from "matrix-js-sdk";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useAgentConnection } from "./useAgentConnection.ts";

const AGENTS = Array.from({ length: 10 }, (_, index) => `@agent-${index}:x`);

const Tile = ({ userId }: { userId: string }) => <i>{useAgentConnection(userId, true).kind}</i>;
const Page = ({ shown = AGENTS }) => shown.map((userId) => <Tile key={userId} userId={userId} />);

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
});
afterEach(() => vi.useRealTimers());

test("a page of agents asks for four at a time, again after 15 seconds, and for none that has left the page", async () => {
  const waiting: ((state: string) => void)[] = [];
  const fetchFn = () =>
    new Promise<Response>((resolve) => waiting.push((presence) => resolve(Response.json({ presence }))));
  // Answers all open requests, lets the next ones start, and returns how many rounds that took.
  const answerAll = async (state: string) => {
    let rounds = 0;
    for (; waiting.length > 0; await act(() => vi.advanceTimersByTimeAsync(0))) {
      expect(waiting.length).toBeLessThanOrEqual(4);
      for (const answer of waiting.splice(0)) answer(state);
      rounds += 1;
    }
    return rounds;
  };
  setActiveClient(createClient({ baseUrl: "https://x", userId: "@me:x", fetchFn }));
  useSessionStore.getState().setClientReady(true);
  const page = document.createElement("div");
  const root = createRoot(page);
  await act(async () => root.render(<Page />));
  // Ten agents make rounds of 4, 4 and 2.
  expect(await answerAll("offline")).toBe(3);

  await act(() => vi.advanceTimersByTimeAsync(15_000));
  // All ten are due again by now: four have asked and six wait for their turn. Those six leave the
  // page, so their turn passes without a request and one round is left.
  await act(async () => root.render(<Page shown={AGENTS.slice(0, 4)} />));
  expect(await answerAll("online")).toBe(1);
  expect(page.textContent).toBe("connected".repeat(4));
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  // Connected agents aren't asked about, so a minute later nothing is open.
  expect(waiting).toEqual([]);
});
