/*
 * Checks that kept data is written only for the user who is signed in, and that a damaged record
 * reads as undefined instead of throwing.
 */
import { beforeEach, expect, test } from "vitest";
import { useSessionStore } from "../session/sessionStore.ts";
import { keptDataKey, readKeptData, writeKeptData } from "./keptUserData.ts";

const ME = "@me:server";
const OTHER = "@other:server";

beforeEach(() => {
  localStorage.clear();
  useSessionStore.setState({ userId: ME });
});

test("only the signed-in user's data is kept", () => {
  // ME is signed in, so this write must leave nothing behind.
  writeKeptData("agents", OTHER, ["late"]);
  writeKeptData("agents", ME, ["mine"]);
  localStorage.setItem(keptDataKey("devices", ME), "{broken");
  expect(readKeptData("agents", OTHER)).toBeUndefined();
  expect(readKeptData("agents", ME)).toEqual(["mine"]);
  expect(readKeptData("devices", ME)).toBeUndefined();
});
