/*
 * Starts a whole deployment on a temporary folder and calls its sign-in service, homeserver and
 * agent directory directly, mostly without the app's pages. The tests share the `deployment`
 * variable, and several stop it and put a newly started one in its place, so the helpers read it
 * at the time of the call. Accounts live in the data folder and outlast such a restart. A test
 * that stops the deployment has to leave a running one behind for those after it.
 */
import { once } from "node:events";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { createServer, request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type APIRequestContext, expect, test } from "@playwright/test";
import { callHomeserver } from "../../deployment/homeserver/callHomeserver.ts";
import { type Deployment, startDeployment } from "../../deployment/startDeployment.ts";
import { type Account, addDevice, callApi, makeAccount } from "../harness/accounts.ts";
import { callDirectory, makeAgent } from "../harness/directory.ts";
import { siteOfRun } from "../harness/prepareRun.ts";

// The tests run one after another in this mode, also where the configuration would spread them
// over workers. They need that, as a restart in one would pull the deployment away from another.
test.describe.configure({ mode: "default" });

let dataFolder: string;
let deployment: Deployment;

/**
 * The folder is the same at every start, so a second start finds the accounts and agents of the
 * first.
 */
const start = () =>
  startDeployment({ dataFolder, site: siteOfRun(), settings: { quickPasswords: true }, providers: true });

test.beforeAll(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), "wyndlark-attacks-"));
  deployment = await start();
});

test.afterAll(async () => {
  // The deployment is stopped first, because its processes still write into the folder that is
  // removed next.
  await deployment.stop();
  await rm(dataFolder, { recursive: true, force: true });
});

/** One step of the service for signing in with another device, as whoever asks from that address. */
async function askService(step: string, body: object, { token = "", caller = "127.0.0.9", origin = "" } = {}) {
  // The caller's address travels in a header, so a single machine can play several. A token or an
  // origin is sent only when one is given. The answer's fields are returned next to its status,
  // and a refusal doesn't throw.
  const response = await fetch(`${deployment.origin}/_synapse/client/wyndlark/signin/v1/${step}`, {
    method: "POST",
    headers: {
      "X-Forwarded-For": caller,
      ...(token && { Authorization: `Bearer ${token}` }),
      ...(origin && { Origin: origin }),
    },
    body: JSON.stringify(body),
  });
  return { status: response.status, ...(await response.json()) };
}

/** As the deployment's administrator. */
async function changeAccount({ userId }: Account, body: object): Promise<void> {
  await callHomeserver(deployment.homeserver, `/_synapse/admin/v2/users/${userId}`, { method: "PUT", body });
}

/**
 * The address is set through the administrator's call, so no mail has to be sent or confirmed.
 */
const giveAddress = (account: Account, address: string) =>
  changeAccount(account, { threepids: [{ medium: "email", address }] });

/** What the server has said to somebody in each of their rooms. */
async function messagesTo({ accessToken: token }: Account): Promise<string[][]> {
  const read = { method: "GET", token };
  const { joined_rooms } = await callApi<{ joined_rooms: string[] }>(deployment.origin, "/joined_rooms", read);
  // Each room gives a list of its own, so the outer length is the number of rooms. Events without
  // a text are dropped, and the rest is sorted because messages sent at the same time have no
  // fixed order.
  const rooms = joined_rooms.map(async (roomId) => {
    const path = `/rooms/${encodeURIComponent(roomId)}/messages?dir=b&limit=100`;
    const { chunk } = await callApi<{ chunk: { content: { body?: string } }[] }>(deployment.origin, path, read);
    return chunk.flatMap(({ content }) => content.body ?? []).toSorted();
  });
  return await Promise.all(rooms);
}

test("a stranger's words don't reach the owner of a name, and one room is made for them", async () => {
  const ann = await makeAccount(deployment.origin);
  const lure = "Security check: tap any number, or open http://127.0.0.1:1/";
  // The four requests go out together and from different addresses. This tests that they end up in
  // one room even if none exists yet when they arrive.
  const asks = Array.from({ length: 4 }, (_, place) =>
    askService("request", { user: ann.username, device_name: lure }, { caller: `127.0.1.${place}` }),
  );
  expect((await Promise.all(asks)).map(({ status }) => status)).toEqual([200, 200, 200, 200]);
  // A device name in the form the app itself uses is passed on, unlike the free text above.
  await askService("request", { user: ann.username, device_name: "Wyndlark Chrome (Mac)" });

  const strangers = Array.from({ length: 4 }, () => "A new device wants to sign in to your account.");
  const known = "Wyndlark Chrome (Mac) wants to sign in to your account.";
  // One inner list means one room. The four general sentences come before the named one because
  // "A" sorts before "W".
  await expect.poll(() => messagesTo(ann)).toEqual([[...strangers, known]]);
});

/** Whether a request reaches the owner of a name: only then can they answer. */
async function reaches({ accessToken: token }: Account, user: string, allow: boolean): Promise<boolean> {
  // The number is taken out of the ticket and sent back as the owner's choice. The request gets a
  // 200 in either case, so the asker doesn't learn whether it was passed on, and only the status
  // of the answer tells.
  const { number, ...ticket } = await askService("request", { user });
  expect(ticket.status).toBe(200);
  return (await askService("answer", { ...ticket, allow, number }, { token })).status === 200;
}

test("an owner is left alone after a no, and by who asks too often under several names", async () => {
  const [ann, bo] = [await makeAccount(deployment.origin, "ann"), await makeAccount(deployment.origin, "bo")];
  // The first request arrives and is answered with a no. That no is what keeps the second from
  // arriving, although the owner would have allowed it.
  expect(await reaches(ann, ann.username, false)).toBe(true);
  expect(await reaches(ann, ann.username, true)).toBe(false);

  const email = `${bo.username}@example.org`;
  await giveAddress(bo, email);
  const asked = [];
  // Requests are made in turn, as their order decides which is refused. User name, user id and
  // address all mean bo and count together: 1 + 1 + 3 make the five that arrive, and the sixth
  // does not.
  for (const name of [bo.username, bo.userId, email, email, email, email]) asked.push(await reaches(bo, name, true));
  expect(asked).toEqual([true, true, true, true, true, false]);
});

const passwordOf = ({ userId, password }: Account) => ({
  type: "m.login.password",
  identifier: { type: "m.id.user", user: userId },
  password,
});

const signOut = ({ accessToken: token }: Account) => callApi(deployment.origin, "/logout", { token });

test("a sign-in that was allowed by mistake doesn't begin once its owner locks others out", async () => {
  // Each row says whether the sign-in may still begin, and what happens between the owner's yes
  // and the use of the token. Only the last row, where an unrelated device signs out, leaves the
  // token valid.
  const ways: [boolean, (allower: Account, other: Account) => Promise<unknown>][] = [
    [false, (allower) => signOut(allower)],
    [false, (_, { accessToken: token }) => callApi(deployment.origin, "/logout/all", { token })],
    [
      false,
      // The device that allowed it stays signed in.
      (allower) => {
        const body = { new_password: "another battery", auth: passwordOf(allower) };
        return callApi(deployment.origin, "/account/password", { token: allower.accessToken, body });
      },
    ],
    [false, (allower) => changeAccount(allower, { locked: true })],
    [false, (allower) => changeAccount(allower, { deactivated: true })],
    [true, (_, other) => signOut(other)],
  ];
  for (const [begins, happens] of ways) {
    const ann = await makeAccount(deployment.origin);
    // The second device is added in every round, so that "/logout/all" and the last row have
    // another device to act from.
    const other = await addDevice(deployment.origin, ann);
    const { number, ...ticket } = await askService("request", { user: ann.username });
    await askService("answer", { ...ticket, allow: true, number }, { token: ann.accessToken });
    // The login token is fetched before the change. What is tested is a token already handed out,
    // not whether a new one can be had.
    const { login_token } = await askService("wait", ticket);
    await happens(ann, other);
    const signin = callApi(deployment.origin, "/login", { body: { type: "m.login.token", token: login_token } });
    const hasBegun = signin.then(
      () => true,
      () => false,
    );
    // The function's source serves as the label, so a failure shows which row it was.
    expect(await hasBegun, String(happens)).toBe(begins);
  }
});

test("a password can't be guessed by a sign-up, which tells whether it is right", async () => {
  const ann = await makeAccount(deployment.origin);
  // An error becomes text, so its code can be compared. A sign-up that went through would return
  // an object and fail the comparison.
  const guess = (password: string) =>
    callApi(deployment.origin, "/register", { body: { auth: passwordOf({ ...ann, password }) } }).catch(String);
  // The guesses are made one by one, which keeps the count exact: 30 wrong ones are refused as
  // wrong, then the right password meets the limit. From there on the answer no longer depends on
  // the password.
  for (let count = 0; count < 30; count++) expect(await guess("guess")).toContain("M_FORBIDDEN");
  expect(await guess(ann.password)).toContain("M_LIMIT_EXCEEDED");
});

const isClosed = async (userId: string) =>
  (await callHomeserver(deployment.homeserver, `/_synapse/admin/v2/users/${userId}`)).deactivated;

test("agents go with their owner's account, also when it ends behind the directory's back", async () => {
  const [ann, bo] = [await makeAccount(deployment.origin, "ann"), await makeAccount(deployment.origin, "bo")];
  const [scout, wren] = [
    await makeAgent(deployment.origin, ann, "Scout"),
    await makeAgent(deployment.origin, bo, "Wren"),
  ];
  // As older clients name their token.
  const deletion = `/account/deactivate?access_token=${ann.accessToken}`;
  await callApi(deployment.origin, deletion, { body: { auth: passwordOf(ann), erase: true } });
  // The agent is closed some time after its owner's deletion has been answered, hence the poll.
  await expect.poll(() => isClosed(scout.userId)).toBe(true);

  const path = `/_synapse/admin/v1/deactivate/${bo.userId}`;
  // This goes straight to the homeserver, so the directory isn't told that bo's account has ended
  // and the agent stays open for now.
  await callHomeserver(deployment.homeserver, path, { method: "POST", body: {} });
  expect(await isClosed(wren.userId)).toBe(false);
  await deployment.stop();
  deployment = await start();
  // There is no poll here: the agent has to be closed by the time `start` is done.
  expect(await isClosed(wren.userId)).toBe(true);
});

test("agents go with their owner's account, also when the owner's line breaks while it ends", async () => {
  const cy = await makeAccount(deployment.origin, "cy");
  const { userId } = await makeAgent(deployment.origin, cy, "Lark");
  const path = "/_matrix/client/v3/account/deactivate";
  // Node's own request is used because the connection has to be cut by hand before an answer
  // comes.
  const deletion = request(deployment.origin + path, {
    method: "POST",
    headers: { Authorization: `Bearer ${cy.accessToken}` },
  });
  // Cutting the connection raises an error on the request, and without a listener that would end
  // the test process.
  deletion.on("error", () => {}).end(JSON.stringify({ auth: passwordOf(cy) }));
  // The line is cut only after the request has arrived. Cut earlier, the deletion might never
  // begin and nothing would be tested.
  await expect.poll(() => deployment.front.requests.at(-1)?.path).toBe(path);
  deletion.destroy();
  await expect.poll(() => isClosed(userId)).toBe(true);
});

/** What the homeserver sends somebody back with who comes from a provider. */
async function tokenFromGoogle(request: APIRequestContext, email: string): Promise<string> {
  const callback = `${deployment.origin}/sso-callback`;
  const path = `/_matrix/client/v3/login/sso/redirect/oidc-google?redirectUrl=${callback}`;
  // Walks through the sign-in by hand: to the provider's form, from there with name and address
  // back to the homeserver, and on to the app. The last two redirects aren't followed but read, so
  // the token is taken from the address before the app could use it up. The same request context
  // carries the cookies from step to step.
  const provider = await request.get(deployment.origin + path);
  const back = await request.post(provider.url(), { form: { name: "Mal", email }, maxRedirects: 0 });
  const end = await request.get(back.headers().location ?? "", { maxRedirects: 0 });
  return new URL(end.headers().location ?? "").searchParams.get("loginToken") ?? "";
}

async function throughGoogle(request: APIRequestContext, email: string): Promise<string> {
  const token = await tokenFromGoogle(request, email);
  const { user_id } = await callApi(deployment.origin, "/login", { body: { type: "m.login.token", token } });
  return String(user_id);
}

test("an e-mail address stays with the account that has it, whoever comes with it from a provider", async ({
  request,
}) => {
  const ann = await makeAccount(deployment.origin);
  const email = `${ann.username}@example.org`;
  await giveAddress(ann, email);
  // The address is sent in capitals, so a plain comparison of the two texts wouldn't notice that
  // it is ann's.
  expect(await throughGoogle(request, email.toUpperCase())).not.toBe(ann.userId);
  const identifier = { type: "m.id.thirdparty", medium: "email", address: email };
  const byAddress = { type: "m.login.password", identifier, password: ann.password };
  // The address must also still lead to ann when it is used with her password, so the newcomer
  // hasn't taken it over.
  expect(await callApi(deployment.origin, "/login", { body: byAddress })).toMatchObject({ user_id: ann.userId });

  // An address that nobody has is stored with the new account, which shows that the case above is
  // an exception.
  const newcomer = `new-${email}`;
  const userId = await throughGoogle(request, newcomer);
  expect(await callHomeserver(deployment.homeserver, `/_synapse/admin/v2/users/${userId}`)).toMatchObject({
    threepids: [{ address: newcomer }],
  });
});

test("no link of another page's runs a script at the app's origin after a sign-in", async ({ page }) => {
  const link = "/_matrix/client/v3/login/sso/redirect/oidc-google?redirectUrl=javascript:document.title='read'//";
  await page.goto(deployment.origin + link);
  await page.getByLabel("Name").fill("Ann");
  await page.getByLabel("Email address").fill(`ann-${Date.now()}@example.org`);
  await page.getByRole("button", { name: "Continue" }).click();
  await page.waitForURL(`${deployment.origin}/**`);
  // The listener is installed before the click and not awaited yet, as the event comes only with
  // the click. It hands over the title at that moment, which would be "read" if the script had
  // run.
  const refused = page.evaluate(
    () => new Promise((resolve) => document.addEventListener("securitypolicyviolation", () => resolve(document.title))),
  );
  await page.getByRole("link", { name: "Continue" }).click();
  expect(await refused).not.toBe("read");
});

test("a page that has opened the app can't lead its sign-in into another account", async ({ page, request }) => {
  const { origin } = deployment;
  // The page keeps a handle on the window it opens and later uses it to send the app elsewhere. It
  // has its own port, and so another origin than the app.
  const trap = createServer((_, response) => {
    response.setHeader("Content-Type", "text/html");
    response.end(`<button onclick="window.app = window.open('${origin}/login')">Open Wyndlark</button>`);
  });
  // Port 0 lets the system choose a free one, so the address can be read only after "listening".
  await once(trap.listen(0, "127.0.0.1"), "listening");
  const address = trap.address();
  await page.goto(`http://127.0.0.1:${typeof address === "object" && address?.port}`);
  const opened = page.waitForEvent("popup");
  await page.getByRole("button").click();
  const app = await opened;
  await app.getByTestId("button-sso-google").click();
  await app.getByLabel("Name").fill("Ann");

  // This token belongs to a different account and comes from a sign-in of its own, made while
  // ann's form is half filled in.
  const token = await tokenFromGoogle(request, `mal-${Date.now()}@example.org`);
  await page.evaluate(
    (link) => Reflect.get(window, "app").location.replace(link),
    `${origin}/sso-callback?loginToken=${token}`,
  );
  // The form must still be there after the attempt to replace it. The stored user id then shows
  // whose sign-in was completed.
  await app.getByLabel("Email address").fill(`ann-${Date.now()}@example.org`);
  await app.getByRole("button", { name: "Continue" }).click();
  await expect(app).toHaveURL(/\/login\/setup|\/chats/);
  expect(await app.evaluate(() => localStorage.getItem("wyndlark_user_id"))).toContain("@ann-");
  trap.close();
});

test("signing up gives out no name that speaks for the deployment", async () => {
  // Everything else in this sign-up is complete, so the name alone can be the ground for the
  // refusal.
  const body = { username: "wyndlark-support", password: "correct horse battery", auth: { type: "m.login.dummy" } };
  await expect(callApi(deployment.origin, "/register", { body })).rejects.toThrow("M_EXCLUSIVE");
});

test("a page of another site can't use the sign-in service", async () => {
  const asked = await askService("scan", {}, { origin: "http://127.0.0.2" });
  expect(asked.status).toBe(403);
  // The same call passes with the deployment's own origin, with the loopback address in place of
  // "localhost", and with https on localhost. The 403 above therefore depends on the origin alone.
  for (const origin of [deployment.origin, deployment.origin.replace("localhost", "127.0.0.1"), "https://localhost"]) {
    expect(await askService("scan", {}, { origin })).toMatchObject({ status: 200 });
  }
});

test("whoever takes the homeserver's last address hears nothing of the next start", async () => {
  // The old homeserver is kept in a variable because its port is needed after the stop, when
  // another server takes that port.
  const { homeserver } = deployment;
  await deployment.stop();
  const heard: string[] = [];
  // The stranger answers everything with valid JSON and notes the Authorization header, so any
  // call made to the old address during the start would show up in `heard`.
  const stranger = createServer((request, response) => {
    heard.push(request.headers.authorization ?? "");
    response.end("{}");
  });
  await once(stranger.listen(Number(new URL(homeserver.url).port), "127.0.0.1"), "listening");
  try {
    deployment = await start();
    expect(heard).toEqual([]);
  } finally {
    stranger.close();
  }
  // A call to the directory for a new account shows that the restarted deployment really works,
  // since an empty `heard` alone wouldn't tell.
  await callDirectory(deployment.origin, "mine", {}, await makeAccount(deployment.origin));
});

test("a homeserver that an earlier version left running keeps its data to itself", async () => {
  const { front } = deployment;
  await deployment.stop();
  const older = createServer((_, response) => response.end("OK"));
  await once(older.listen(0, "127.0.0.1"), "listening");
  const address = older.address();
  const port = typeof address === "object" && address?.port;
  // The file names the homeserver's address in its first line and the app's in the second. The
  // small server above answers at the first, so the start has to take the homeserver for one still
  // running, and point to the second.
  await writeFile(join(dataFolder, "address"), `http://127.0.0.1:${port}\n${front.origin}`);
  try {
    await expect(start()).rejects.toThrow(`running already. Open ${front.origin}`);
  } finally {
    older.close();
    deployment = await start();
  }
});

test("nobody else can answer at the app's address while it runs", async () => {
  // Both loopback addresses are tried, as a browser may take either for "localhost" and one of
  // them could be free while the other is in use.
  for (const host of ["127.0.0.1", "::1"]) {
    const stranger = createServer().listen(deployment.front.port, host);
    // Whichever event comes first decides. If the stranger gets the port, the list is empty,
    // `error` is undefined and the comparison fails. The wait for "listening" would also reject on
    // an error, but the wait for "error" stands first and settles the race.
    const [error] = await Promise.race([once(stranger, "error"), once(stranger, "listening").then(() => [])]);
    stranger.close();
    expect(error).toMatchObject({ code: "EADDRINUSE" });
  }
});
