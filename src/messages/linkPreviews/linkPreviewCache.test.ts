/*
 * Asks for previews through the shared query cache, with a fake homeserver that notes each link it
 * is asked for. A late answer and a missing card both come back falsy, so the list of noted links
 * is what tells their lifetimes apart.
 */
import { createClient } from "matrix-js-sdk";
import { afterEach, expect, test, vi } from "vitest";
import { answers } from "../../app/client/answers.ts";
import { setActiveClient } from "../../app/client/clientState.ts";
import { linkPreviewOf } from "./linkPreviewCache.ts";

type Card = Awaited<ReturnType<ReturnType<typeof linkPreviewOf>["queryFn"]>>;

const ask = (url: string) => answers.fetchQuery<Card>(linkPreviewOf(url));

afterEach(() => void vi.useRealTimers());

test("a link that had no answer in time gets its card later, and one without a card is left alone for an hour", async () => {
  // Only the date is faked: real timers go on, while the answers can be aged at will.
  vi.useFakeTimers({ toFake: ["Date"] });
  const asked: string[] = [];
  const fetchFn: typeof fetch = async (address, request) => {
    request?.signal?.throwIfAborted();
    const url = new URL(String(address)).searchParams.get("url") ?? "";
    asked.push(url);
    return Response.json(url.includes("slow") ? { "og:title": "Tide tables" } : {});
  };
  setActiveClient(createClient({ baseUrl: "http://localhost", userId: "@me:hs", fetchFn }));

  // Just the first request meets a time limit that is already over; the second gets a real one.
  vi.spyOn(AbortSignal, "timeout").mockReturnValueOnce(AbortSignal.abort());
  expect(await ask("https://slow.example/")).toBeFalsy();
  expect(await ask("https://bare.example/")).toBeFalsy();
  asked.length = 0;
  // Two minutes exceed the 60 seconds of a late answer, but not the hour of a missing card.
  vi.setSystemTime(Date.now() + 120_000);
  expect(await ask("https://slow.example/")).toMatchObject({ title: "Tide tables" });
  expect(await ask("https://bare.example/")).toBeFalsy();
  expect(asked).toEqual(["https://slow.example/"]);
});
