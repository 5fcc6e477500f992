/*
 * Calls judgeSignOut while the client's start is still pending, and expects a verdict from the
 * server's answer.
 */
import { type MatrixClient, MatrixError } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { setStartUnderWay } from "../../app/client/clientState.ts";
import { pause } from "../../app/waiting/pause.ts";
import { judgeSignOut } from "./judgeSignOut.ts";

/** The server's word that there is no backup. */
async function authedRequest(): Promise<never> {
  throw new MatrixError({ errcode: "M_NOT_FOUND" }, 404);
}

test("whoever signs out while the app still starts hears what the server says", async () => {
  // The client needs no crypto here: without a backup, the verdict is returned before any keys are
  // judged.
  setStartUnderWay(pause(5).then(() => ({ http: { authedRequest } }) as unknown as MatrixClient));
  expect(await judgeSignOut("@ann:hs")).toEqual({ keys: "no-backup", wayIn: "none" });
});
