/*
 * Speaks to the directory over HTTP, without a page, and checks what it promises: the life of an
 * agent, who may change it, which input it takes, how many calls it allows, and what a front
 * without it answers. `callDirectory` is used where a call should succeed, and `askDirectory`
 * where the refusal itself is compared. Several tests use a second front to show that both work on
 * the same agents. Tests about refusals take the owner's list beforehand and compare it at the
 * end, so that a refused call that still changed something is noticed.
 */
import { callApi, makeAccount } from "../harness/accounts.ts";
import { askDirectory, callDirectory, DIRECTORY, makeAgent } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import { roomPath } from "../harness/room.ts";
import { allowed, invitations, isAlive, mine, read, refusal, test } from "./steps.ts";

test("an agent is made, described, changed and deleted, and every front sees the same", async ({
  front: { origin },
  anotherFront,
  account: ann,
}) => {
  const other = (await anotherFront()).origin;
  const bo = await makeAccount(origin, "bo");
  const name = `Scout of ${ann.username}`;
  // Asks for the username before the agent exists, and creation must then use it. Once it is
  // taken, the same question gives the next free one: `scout-of-ann7` becomes `scout-of-ann7-2`.
  const { username } = await callDirectory(origin, "username", { name }, ann);
  const { userId, roomId } = await makeAgent(origin, ann, name, { about: "Looks", avatar_url: "mxc://localhost/a" });
  // Nothing in this name fits a plain Latin username, so the test uses the ID that comes back
  // instead of predicting one.
  const second = await makeAgent(other, ann, "小助手");
  // Asked by a stranger at the other front, so each use also shows that what was done at the first
  // one is seen there.
  const info = (user_id: string) => callDirectory(other, "info", { user_id }, bo);
  const profile = () => read(origin, bo, `/profile/${userId}`);

  expect(userId).toBe(`@${username}:localhost`);
  expect(await callDirectory(origin, "username", { name }, ann)).toEqual({ username: `${username}-2` });
  expect(await profile()).toEqual({ displayname: name, avatar_url: "mxc://localhost/a" });
  // The comparison keeps the order: the older agent comes first. The second was made without a
  // description, so it has none here.
  expect(await mine(other, ann)).toEqual([
    { user_id: userId, created_ts: expect.any(Number), signed_in: false, about: "Looks" },
    { user_id: second.userId, created_ts: expect.any(Number), signed_in: false },
  ]);
  expect(await mine(origin, bo)).toEqual([]);
  expect(await info(userId)).toEqual({ agent: true, owner: ann.userId, about: "Looks" });
  // A person, an unknown ID, the right name on another server, something shaped like a path, and
  // nothing at all: each gets the same plain "no" instead of an error.
  for (const id of [ann.userId, "@nobody:localhost", `@${username}:elsewhere`, "../../x", ""]) {
    expect(await info(id)).toEqual({ agent: false });
  }

  await callApi(origin, `${roomPath(roomId)}/join`, { token: ann.accessToken });
  const { chunk } = await read<{ chunk: { type: string }[] }>(origin, ann, `${roomPath(roomId)}/messages?limit=50`);
  // The agent itself invites its owner, and marks the chat as a direct one.
  expect(chunk).toContainEqual(
    expect.objectContaining({
      sender: userId,
      state_key: ann.userId,
      content: expect.objectContaining({ membership: "invite", is_direct: true }),
    }),
  );
  // The filter would also catch messages, readable or encrypted. Only the event that turns
  // encryption on may be left, so nothing has been said in the new chat yet.
  expect(chunk.map(({ type }) => type).filter((type) => /encrypt|message/.test(type))).toEqual(["m.room.encryption"]);

  // Each of these signs takes two UTF-16 units, so the name has a `length` of 160. It is accepted
  // because the limit of 80 counts whole characters. The description isn't sent, and has to stay.
  await callDirectory(origin, "update", { user_id: userId, name: "🤖".repeat(80) }, ann);
  expect(await info(userId)).toMatchObject({ about: "Looks" });
  // An empty description removes it, while the name that is left out keeps its value.
  await callDirectory(origin, "update", { user_id: userId, about: "", avatar_url: "mxc://localhost/b" }, ann);
  expect(await profile()).toEqual({ displayname: "🤖".repeat(80), avatar_url: "mxc://localhost/b" });
  expect(await info(userId)).toEqual({ agent: true, owner: ann.userId });

  // Signs the agent in first, so that there is a session for the deletion to end.
  const session = await (await allowed(origin, ann, userId, "Desk")).session();
  for (const user_id of [userId, second.userId]) await callDirectory(other, "delete", { user_id }, ann);
  expect(await isAlive(origin, session)).toBe(false);
  expect(await mine(origin, ann)).toEqual([]);
  // A deleted agent is no longer one, but its former owner is still named, unlike for an ID that
  // never was an agent.
  expect(await info(userId)).toEqual({ agent: false, owner: ann.userId });
  // The second agent's chat was never joined, so its invitation has to disappear along with the
  // agent.
  expect(await invitations(origin, ann)).toEqual([]);
  const members = () => read<{ joined: object }>(origin, ann, `${roomPath(roomId)}/joined_members`);
  // Polls because the agent may leave the chat a moment after the deletion is answered.
  await expect.poll(async () => Object.keys((await members()).joined)).toEqual([ann.userId]);
});

test("creations at once, at two fronts and with one name, lose none", async ({ front, anotherFront, account }) => {
  const origins = [front.origin, (await anotherFront()).origin];
  // Six creations with the same name at once, three at each front, so they compete within a front
  // as well as between the two.
  const made = await Promise.all(
    [...origins, ...origins, ...origins].map((origin) => makeAgent(origin, account, `Twin ${account.username}`)),
  );
  const listed = (await mine(front.origin, account)).map(({ user_id }) => user_id);
  // Both lists are sorted, as it isn't fixed which creation finishes first. The set below adds
  // that all six IDs differ: two calls that shared an agent could otherwise still give equal
  // lists.
  expect(listed.toSorted()).toEqual(made.map(({ userId }) => userId).toSorted());
  expect(new Set(listed).size).toBe(6);
});

test("neither a stranger nor the agent itself can do what its owner may", async ({ front: { origin }, account }) => {
  const { userId } = await makeAgent(origin, account, "Scout");
  const itself = await (await allowed(origin, account, userId, "Desk")).session();
  const before = await mine(origin, account);

  for (const step of ["update", "delete"]) {
    // The answer about an agent that doesn't exist is the measure for the others. A stranger and
    // the agent itself have to get exactly the same, so the answer doesn't give away that the
    // agent exists.
    const unknown = await askDirectory(origin, step, { user_id: "@nobody:localhost" }, account);
    expect(unknown).toMatchObject(refusal(404, "M_NOT_FOUND"));
    for (const sender of [itself, await makeAccount(origin, "mal")]) {
      expect(await askDirectory(origin, step, { user_id: userId, about: "Mine" }, sender)).toEqual(unknown);
    }
  }
  expect(await askDirectory(origin, "create", { name: "Child" }, itself)).toMatchObject(refusal(403, "M_FORBIDDEN"));

  // The ways to a further session, which a move would not end.
  const post = (path: string, body: object) =>
    fetch(origin + path, {
      method: "POST",
      headers: { Authorization: `Bearer ${itself.accessToken}` },
      body: JSON.stringify(body),
    });
  const signin = "/_synapse/client/wyndlark/signin/v1";
  // The agent may start a scan, and its result is passed on below, so that the answer refers to an
  // actual sign-in and is refused with 403 because of who gives it.
  const scan = await (await post(`${signin}/scan`, {})).json();
  expect((await post(`${signin}/answer`, { ...scan, allow: true })).status).toBe(403);
  expect((await post(`${signin}/offer`, {})).status).toBe(403);
  // Serves twice: as the `auth` part of the two account calls, and as the whole body of the login,
  // which has the same fields at its top level.
  const auth = { type: "m.login.password", identifier: { type: "m.id.user", user: userId }, password: "" };
  expect((await post("/_matrix/client/v3/account/password", { new_password: "my own", auth })).ok).toBe(false);
  expect((await post("/_matrix/client/v3/account/deactivate", { auth })).ok).toBe(false);
  expect((await post("/_matrix/client/v3/login", auth)).ok).toBe(false);
  expect(await mine(origin, account)).toEqual(before);
});

test("what is malformed is refused in words, and changes nothing", async ({ anotherFront, account }) => {
  const { origin } = await anotherFront();
  const { userId } = await makeAgent(origin, account, "Scout", { about: "a".repeat(500) });
  const before = await mine(origin, account);
  // Each entry has a single fault. Where the description or the picture is wrong, the name is a
  // good one, so that it can't be the cause. The lengths 81 and 501 lie one above what is allowed;
  // the agent above was made with exactly 500.
  const wrongFields = [
    ...[" \n\0", "a".repeat(81), 7, null, ["a"]].map((name) => ({ name })),
    ...["a".repeat(501), { toString: 1 }].map((about) => ({ name: "Fine", about })),
    ...["https://localhost/a.png", "mxc://a/../b", true].map((avatar_url) => ({ name: "Fine", avatar_url })),
  ];
  for (const step of ["create", "update"]) {
    for (const fields of wrongFields) {
      const answer = await askDirectory(origin, step, { user_id: userId, ...fields }, account);
      // The second argument of `expect` puts the fields into the failure message, which would
      // otherwise not tell which round of the loops it was.
      expect(answer, JSON.stringify(fields)).toMatchObject(refusal(400, "M_INVALID_PARAM"));
    }
  }
  expect(await askDirectory(origin, "create", {}, account)).toMatchObject(refusal(400, "M_INVALID_PARAM"));

  const headers = { Authorization: `Bearer ${account.accessToken}` };
  const statusOf = async (method: string, step: string, body?: string) =>
    (await fetch(`${origin}${DIRECTORY}/${step}`, { method, headers, body })).status;
  for (const step of ["create", "update", "delete", "signin/request", "signin/answer", "signin/wait"]) {
    // No body, JSON that isn't an object, JSON that breaks off, very deep nesting, and a body of
    // about 5 MB. Each has to end in a 400 and not in a server error.
    for (const body of ["", "null", "{", "[".repeat(60_000), JSON.stringify({ name: "a".repeat(5_000_000) })]) {
      expect(await statusOf("POST", step, body)).toBe(400);
    }
    expect(await statusOf("GET", step)).toBe(405);
  }
  // `mine` only reads, so here it is POST that is the wrong method.
  expect(await statusOf("POST", "mine", "{}")).toBe(405);
  // Every plain JavaScript object inherits a `constructor`, so a step looked up carelessly by name
  // would be found. It has to count as unknown.
  expect(await statusOf("POST", "constructor", "{}")).toBe(404);
  expect(await mine(origin, account)).toEqual(before);
  expect(await read(origin, account, `/profile/${userId}`)).toEqual({ displayname: "Scout" });

  // Half of a surrogate pair and a NUL, next to usable text or alone in the description, aren't a
  // reason to refuse: this creation has to succeed.
  await makeAgent(origin, account, "Half \ud83d\0", { about: "\ud83d\0" });
});

test("calls without a token are refused, and limited for each caller", async ({ anotherFront, account }) => {
  const { origin } = await anotherFront();
  for (const step of ["mine", "info", "username", "create", "update", "delete", "signin/answer"]) {
    expect(await askDirectory(origin, step)).toMatchObject(refusal(401, "M_MISSING_TOKEN"));
    expect(await askDirectory(origin, step, {}, { accessToken: "x" })).toMatchObject(refusal(401, "M_UNKNOWN_TOKEN"));
  }
  // Counts the calls that get through before the first 429; any other status counts as passed,
  // even a 401. The cap of 1500 lies above the highest limit expected below, so a limit that is
  // missing ends in a wrong number and not in an endless loop.
  const passes = async (caller: string, step: string, fields: (count: number) => object) => {
    let count = 0;
    while (count < 1500 && (await askDirectory(origin, step, fields(count), { caller })).status !== 429) count++;
    return count;
  };
  const { userId } = await makeAgent(origin, account, "Scout");
  for (const user of [userId, "@nobody:localhost"]) {
    // Three ways to write the same user, taken in turn. They have to share one count, or changing
    // the spelling would give a caller more tries.
    const spellings = [user, user.toUpperCase(), user.replace(":localhost", "")];
    const request = (caller: string) => passes(caller, "signin/request", (count) => ({ user: spellings[count % 3] }));
    const passed = [];
    // One caller after another, because each one's share depends on what was used before: 5, then
    // 4, 3 and 2. The numbers are the same for a user that doesn't exist, so they don't tell which
    // users do.
    for (const caller of [1, 2, 3, 4]) passed.push(await request(`127.0.0.${caller}`));
    // A few callers can't use up what others need.
    expect(passed).toEqual([5, 4, 3, 2]);
  }
  // Another user each time, so the limit for a single user isn't reached and the caller's own
  // limit of 60 shows.
  expect(await passes("127.0.0.5", "signin/request", (count) => ({ user: `guess-${count}` }))).toBe(60);
  // The same caller has just been refused at `signin/request`, and can still use all its calls
  // here: each step is counted by itself.
  expect(await passes("127.0.0.5", "signin/wait", () => ({}))).toBe(1200);
  expect(await passes("127.0.0.5", "mine", () => ({}))).toBe(60);
});

test("a front without the directory says so in the way that the app knows", async ({ anotherFront, account }) => {
  const { origin } = await anotherFront({ agents: false });
  for (const step of ["mine", "create"]) {
    // Also a 404, but with another code than the `M_NOT_FOUND` for an unknown agent. That is how
    // the app can tell that the whole directory is absent.
    expect(await askDirectory(origin, step, { name: "Scout" }, account)).toMatchObject(refusal(404, "M_UNRECOGNIZED"));
  }
});
