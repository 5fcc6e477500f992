/*
 * Holds back the directory's answers, so that the badges can be seen first as guessed from the
 * names and then as the directory has them. It also records who was asked about, to show that
 * answers are kept.
 */
import { DIRECTORY } from "../harness/directory.ts";
import { expect, signIn } from "../harness/journey.ts";
import { test } from "./steps.ts";

test("the directory outranks names: Vera is an agent, and Claude a person", async ({
  page,
  account: ann,
  peer,
  agent,
  room,
}) => {
  const claude = await peer("claude");
  const vera = await agent(claude, "Vera");
  const claudesChat = await room([ann, claude], { direct: true });
  const verasChat = await room([ann, vera], { direct: true });
  const badgeOf = (roomId = "") => page.getByTestId(`room-${roomId}`).getByTestId("badge-contact-identity-agent");

  const answering = Promise.withResolvers<void>();
  const asked: string[] = [];
  await page.route(`**${DIRECTORY}/info?*`, async (route) => {
    asked.push(new URL(route.request().url()).searchParams.get("user_id") ?? "");
    await answering.promise;
    await route.continue();
  });
  await signIn(page, ann);
  await expect(badgeOf(claudesChat)).toBeVisible();
  await expect(badgeOf(verasChat)).toBeHidden();
  answering.resolve();
  await expect(badgeOf(verasChat)).toBeVisible();
  await expect(badgeOf(claudesChat)).toBeHidden();
  // Equal to its own set means that nobody was asked about twice.
  expect(asked.toSorted()).toEqual([...new Set(asked)].toSorted());

  // The route goes on recording after the reload, so a list that stays empty proves that the
  // badges came from kept answers.
  asked.length = 0;
  await page.reload();
  await expect(badgeOf(verasChat)).toBeVisible();
  await expect(badgeOf(claudesChat)).toBeHidden();
  expect(asked).toEqual([]);
});
