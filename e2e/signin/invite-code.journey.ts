/*
 * Signs up on a deployment of its own that wants an invite code, while the front fails requests at
 * chosen moments. The page first can't find out that a code is needed, then learns it from the
 * refusal, is given a wrong and a right code, and at last loses the answer that made the account.
 * The intercepts depend on the order of these steps.
 */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "@playwright/test";
import { callHomeserver } from "../../deployment/homeserver/callHomeserver.ts";
import { startDeployment } from "../../deployment/startDeployment.ts";
import { siteOfRun } from "../harness/prepareRun.ts";

test("where signing up needs an invite code, the app asks for it, even if it learned so late", async ({ page }) => {
  const dataFolder = await mkdtemp(join(tmpdir(), "wyndlark-invite-"));
  const settings = { quickPasswords: true, signUp: "invite-code" as const };
  const { origin, homeserver, front, stop } = await startDeployment({ dataFolder, site: siteOfRun(), settings });
  const makeCode = async (uses: number) => {
    const path = "/_synapse/admin/v1/registration_tokens/new";
    const { token } = await callHomeserver(homeserver, path, { method: "POST", body: { uses_allowed: uses } });
    return String(token);
  };
  const dialog = page.getByTestId("invite-code-dialog");
  const enterCode = async (code: string) => {
    await page.getByTestId("input-register-code").fill(code);
    await page.getByTestId("button-invite-continue").click();
  };

  // The server is in trouble when the app asks what it wants: the refusal then has to tell.
  const restore = front.intercept(({ path }) => (path.endsWith("/v3/register") ? { status: 502 } : undefined));
  await page.goto(`${origin}/register`);
  await page.getByTestId("input-register-username").fill("mara");
  await page.getByTestId("input-register-password").fill("correct horse battery");
  // The 502 has to hold from the load until the form is filled, and end before the press, so that
  // the homeserver's own refusal opens the dialog.
  restore();
  await page.getByTestId("button-register-submit").click();
  await expect(dialog).toContainText("That invite code isn't valid.");

  await enterCode("wrong");
  await expect(page.getByTestId("text-register-code-error")).toContainText("isn't valid");
  // Good for one use, so a fresh registration after the lost answer couldn't spend it again.
  const code = await makeCode(1);
  await enterCode(code);
  await expect(dialog).toBeHidden();
  // After the question and the code comes the request that makes the account. Its answer is lost, and the code used up.
  let requests = 0;
  // Only calls to /v3/register raise the count: the third is lost, a fourth would pass.
  front.intercept(({ path }) => (path.endsWith("/v3/register") && ++requests === 3 ? "lose" : undefined));
  await page.getByTestId("button-register-submit").click();
  await expect(page).toHaveURL(/\/login\/setup|\/chats/);

  await stop();
  await rm(dataFolder, { recursive: true, force: true });
});
