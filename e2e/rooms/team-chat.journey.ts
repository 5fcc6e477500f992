import { callApi } from "../harness/accounts.ts";
import { expect } from "../harness/journey.ts";
import { test } from "../harness/ownHomeserver.ts";
import { onServer } from "./steps.ts";

// On a homeserver of its own: with a service account, every other journey's people would get this chat too.
test("a user gets one chat with the service account, and no second after leaving it", async ({ person, front }) => {
  const body = { username: "wyndlark", password: "correct horse battery", auth: { type: "m.login.dummy" } };
  const { user_id: service } = await callApi<{ user_id: string }>(front.origin, "/register", { body });
  const ann = await person("ann");
  const anns = onServer(front.origin, ann);
  await expect.poll(() => anns.data("com.wyndlark.team_chat"), { timeout: 20_000 }).toBeDefined();
  const [roomId = ""] = await anns.rooms();
  expect(await anns.data("com.wyndlark.team_chat")).toEqual({ roomId });
  expect(await anns.state(roomId, "m.room.member", service)).toMatchObject({ membership: "invite", is_direct: true });

  await anns.act(roomId, "leave");
  const asked = ann.page.waitForResponse(/account_data\/com\.wyndlark\.team_chat/);
  await ann.page.reload();
  await asked;
  await ann.page.waitForTimeout(1500);
  expect(await anns.rooms()).toEqual([]);
});
