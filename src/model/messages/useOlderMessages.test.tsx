/*
 * Runs the hook in an empty component against a scripted series of loads, and checks the state it
 * reports after each step.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { type LoadOlder, useOlderMessages } from "./useOlderMessages.ts";

test("a list of files says that there is none only at the start of the chat, and goes on after a failure", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  /** How many files the next parts bring, and how each ends. */
  const parts: [files: number, Awaited<ReturnType<LoadOlder>>][] = [
    [0, "more"],
    [0, "failed"],
    [2, "more"],
    [0, "more"],
    [1, "more"],
    [0, "ended"],
  ];
  // A plain variable, so changing it draws nothing; the hook's own state change after a part makes
  // the list read it again.
  let files = 0;
  let older!: ReturnType<typeof useOlderMessages>;
  const loadOlder = async () => {
    const [found, outcome] = parts.shift() ?? [0, "ended"];
    files += found;
    return outcome;
  };
  function List({ opened }: { opened: boolean }) {
    older = useOlderMessages(files, opened ? loadOlder : undefined);
    return null;
  }
  const root = createRoot(document.createElement("div"));
  const draw = (opened = true) => act(async () => root.render(<List opened={opened} />));

  await draw(false);
  expect(older.state).toBe("loading");
  // Takes the empty first part, then stops at the failure until the retry.
  await draw();
  expect(older.state).toBe("failed");
  await act(() => vi.waitFor(() => expect(files).toBe(2)));
  expect(older.state).toBe("more");

  // With 2 files, 3 are now wanted: an empty part and one with a file are used up, leaving one.
  await act(async () => older.loadMore());
  expect([older.state, files, parts.length]).toEqual(["more", 3, 1]);
  await act(async () => older.loadMore());
  expect(older.state).toBe("ended");
});
