import { callApi } from "../harness/accounts.ts";
import { expect } from "../harness/journey.ts";
import { test } from "../harness/ownHomeserver.ts";
import { roomPath } from "../harness/room.ts";
import { onServer } from "./steps.ts";

// On a homeserver of its own: with a service account, every other journey's people would get this chat too.
test("a user gets one chat with the service account, and no second after leaving it", async ({
  person,
  front,
  homeserver,
}) => {
  // Nobody can sign up with this name: it is the deployment's to give.
  const registered = await callApi<{ user_id: string; access_token: string }>(homeserver.url, "/register", {
    token: homeserver.serviceToken,
    body: { type: "m.login.application_service", username: "wyndlark" },
  });
  const service = registered.user_id;
  const ann = await person("ann");
  const anns = onServer(front.origin, ann);
  await expect.poll(() => anns.data("com.wyndlark.team_chat"), { timeout: 20_000 }).toBeDefined();
  const [roomId = ""] = await anns.rooms();
  expect(await anns.data("com.wyndlark.team_chat")).toEqual({ roomId });
  expect(await anns.state(roomId, "m.room.member", service)).toMatchObject({ membership: "invite", is_direct: true });

  // The tour ends at that chat, once somebody answers there.
  const { page } = ann;
  await page.getByTestId("icon-nav-settings").click();
  await page.getByTestId("settings-row-tour").click();
  await page.getByTestId("button-tour-start").click();
  await page.getByTestId("button-tour-next").click();
  await page.getByTestId("button-tour-no-tool").click();
  await expect(page.getByTestId("tour-no-tool").locator("p")).toHaveText("Chat with friends here.");
  await callApi(front.origin, `${roomPath(roomId)}/join`, { token: registered.access_token });
  await expect(page.getByTestId("tour-no-tool")).toContainText("Questions? Ask the Wyndlark team.");
  await page.getByTestId("button-tour-end").click();

  await anns.act(roomId, "leave");
  const asked = page.waitForResponse(/account_data\/com\.wyndlark\.team_chat/);
  await page.reload();
  await asked;
  await page.waitForTimeout(1500);
  expect(await anns.rooms()).toEqual([]);
});
