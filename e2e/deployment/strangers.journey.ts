/*
 * Checks what people without an account can get from a running deployment: accounts by invite
 * code, an e-mail address that is taken, log-in tokens, and limits on tries. One deployment and
 * its data folder serve all the tests, so accounts made in one test are still there in the next,
 * and each sign-up here uses addresses of its own. A sign-up starts at the address from
 * signUpPage, with a code from inviteCode, and throughProvider takes it to the provider and back.
 * Redirects are stopped on the way back, because the tests judge the deployment's own answer.
 */
import { chmod, mkdtemp, rm, stat } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type APIRequestContext, expect, test } from "@playwright/test";
import { callHomeserver } from "../../deployment/homeserver/callHomeserver.ts";
import { type Deployment, startDeployment } from "../../deployment/startDeployment.ts";
import { siteOfRun } from "../harness/prepareRun.ts";

// Keeps the tests in one worker, one after the other, even where the configuration runs tests in
// parallel. Spread over workers, each would run beforeAll and start a deployment of its own.
test.describe.configure({ mode: "default" });

let dataFolder: string;
let deployment: Deployment;

test.beforeAll(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), "wyndlark-strangers-"));
  // mkdtemp makes the folder with mode 700. It is opened here, so that the first test finds 700
  // only if the deployment has closed it.
  await chmod(dataFolder, 0o755);
  const settings = { signUp: "invite-code" as const };
  deployment = await startDeployment({ dataFolder, site: siteOfRun(), settings, providers: true });
});

test.afterAll(async () => {
  // The deployment stops first, so that it doesn't write to the folder while that is being
  // removed.
  await deployment.stop();
  await rm(dataFolder, { recursive: true, force: true });
});

async function inviteCode(uses: number): Promise<string> {
  const path = "/_synapse/admin/v1/registration_tokens/new";
  const { token } = await callHomeserver(deployment.homeserver, path, { method: "POST", body: { uses_allowed: uses } });
  return String(token);
}

const signUpPage = (code: string, returnTo = deployment.origin) =>
  `${deployment.origin}/_synapse/client/wyndlark/signup/v1/google?token=${code}&redirectUrl=${returnTo}/sso-callback`;

/** Follows an address to the provider, says who is there, and gives the deployment's answer to the return. */
async function throughProvider(request: APIRequestContext, address: string, email: string) {
  // This request follows redirects, so provider.url() is the provider's own page, with the query
  // that it needs to send the person back.
  const provider = await request.get(address);
  const back = await request.post(provider.url(), { form: { name: "Somebody", email }, maxRedirects: 0 });
  return await request.get(back.headers().location ?? "", { maxRedirects: 0 });
}

test("the data folder is closed to the machine's other users", async () => {
  expect((await stat(dataFolder)).mode & 0o777).toBe(0o700);
});

test("an invite code makes as many accounts as it has uses, and none that speaks for the deployment", async ({
  request,
}) => {
  const page = signUpPage(await inviteCode(2));
  const emails = [1, 2, 3, 4, 5].map((number) => `wyndlark-services@${number}.example`);
  // All five get to the provider before any comes back, so each sets out while the code still has
  // both uses. The returns then compete for them.
  const providers = await Promise.all(emails.map(() => request.get(page)));
  const returns = await Promise.all(
    emails.map((email, place) => request.post(providers[place]?.url() ?? "", { form: { email }, maxRedirects: 0 })),
  );
  const ends = await Promise.all(
    returns.map((back) => request.get(back.headers().location ?? "", { maxRedirects: 0 })),
  );
  // Which two win is open, so the statuses are compared in sorted order.
  expect(ends.map((end) => end.status()).toSorted()).toEqual([303, 303, 403, 403, 403]);
  const { users } = await callHomeserver(deployment.homeserver, "/_synapse/admin/v2/users?name=wyndlark-services");
  // The list must have exactly these two. The one with "-2" comes first because "-" sorts before
  // ":".
  expect(users).toMatchObject([
    { name: "@user-wyndlark-services-2:localhost" },
    { name: "@user-wyndlark-services:localhost" },
  ]);
});

test("an e-mail address stays with the account that has it, whoever signs up with it", async ({ request }) => {
  // Three uses, one for each sign-up below, so that a spent code can't be what keeps the address
  // with sue.
  const page = signUpPage(await inviteCode(3));
  await throughProvider(request, page, "sue@example.org");
  // The homeserver takes the second for the same address, as it does with capitals.
  for (const email of ["sue@example.org", "\u017Fue@example.org"]) {
    const apple = await throughProvider(request, page.replace("/google?", "/apple?"), email);
    expect(apple.status()).toBe(303);
  }
  const address = "/_synapse/admin/v1/threepid/email/users/sue@example.org";
  expect(await callHomeserver(deployment.homeserver, address)).toEqual({ user_id: "@sue:localhost" });
});

test("a log-in token goes to the app only, whatever a link or a request claims", async ({ request }) => {
  const code = await inviteCode(1);
  // The link and the Host header name the same foreign host, so comparing one with the other would
  // find nothing wrong.
  const forged = await request.get(signUpPage(code, "http://127.0.0.2"), {
    headers: { Host: "127.0.0.2" },
    maxRedirects: 0,
  });
  expect(forged.status()).toBe(400);

  // The code has a single use, so this sign-up also needs the refused request to have left it
  // unspent.
  await throughProvider(request, signUpPage(code), "ann@example.org");
  const signIn = async (returnTo: string) => {
    const address = `${deployment.origin}/_matrix/client/v3/login/sso/redirect/oidc-google?redirectUrl=${returnTo}`;
    return (await throughProvider(request, address, "ann@example.org")).headers().location;
  };
  expect(await signIn(`${deployment.origin}/sso-callback`)).toContain("loginToken=");
  // The homeserver shows where the token would go, and asks.
  expect(await signIn("http://localhost:x@127.0.0.2/")).toBeUndefined();
});

test("limits tell nobody who has an account, and one stranger locks nobody else out", async ({ request }) => {
  const tries = async (count: number, step: string, data: object, caller: string) => {
    const address = `${deployment.origin}/_synapse/client/wyndlark/signin/v1/${step}`;
    const statuses = [];
    while (statuses.length < count) {
      statuses.push((await request.post(address, { data, headers: { "X-Forwarded-For": caller } })).status());
    }
    return statuses;
  };
  // Of 31 tries, slice(29) leaves the 30th and the 31st: the last one allowed and the first one
  // refused. A user who doesn't exist gets 200 as well.
  expect((await tries(31, "request", { user: "nobody" }, "127.0.0.2")).slice(29)).toEqual([200, 429]);
  expect(await tries(1, "request", { user: "nobody" }, "127.0.0.3")).toEqual([200]);
  expect((await tries(40, "claim", { code: "000000" }, "127.0.0.2")).at(-1)).toBe(429);
  // A wrong code gives 404. A 429 here would mean that the first caller's tries count against the
  // second.
  expect(await tries(1, "claim", { code: "000000" }, "127.0.0.3")).toEqual([404]);
});
