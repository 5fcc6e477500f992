/*
 * Checks that joining the feedback room mutes it once, and that a mute the user has lifted stays
 * lifted after a reload. The join and the unmuting go through the API, so the page must react to
 * what the server tells it.
 */
import { callApi, makeAccount, makeRoom } from "../harness/accounts.ts";
import { expect, expectChats, signIn, test } from "../harness/journey.ts";

test("the feedback room is muted when the user joins it, and never again", async ({ page, front, account }) => {
  const host = await makeAccount(front.origin, "host");
  // There is one such room on a server: a repeated run finds it made.
  await makeRoom(front.origin, host, { room_alias_name: "feedback", preset: "public_chat" }).catch(() => undefined);
  const token = account.accessToken;
  await signIn(page, account);
  await expectChats(page);

  const { room_id: roomId } = await callApi<{ room_id: string }>(front.origin, "/join/%23feedback:localhost", {
    token,
  });
  const rule = `/pushrules/global/room/${encodeURIComponent(roomId)}`;
  const preferences = `/user/${account.userId}/rooms/${roomId}/account_data/com.wyndlark.room_preferences`;
  const read = (path: string) => callApi(front.origin, path, { method: "GET", token }).catch(() => "absent");
  // The rule below is read only once, without a poll, so it has to be in place by the time this
  // preference shows.
  await expect.poll(() => read(preferences)).toEqual({ startedMuted: true });
  expect(await read(rule)).toMatchObject({ enabled: true });

  await callApi(front.origin, rule, { method: "DELETE", token });
  await page.reload();
  await expectChats(page);
  await page.waitForTimeout(1000);
  expect(await read(rule)).toBe("absent");
});
