/*
 * Walks an agent's sign-in through its life: a computer asks, a question with numbers appears in
 * the owner's chat, the owner answers, and the waiting side turns that answer into a session. The
 * first tests follow the whole path with real clients, including a move to a second computer. The
 * later ones use bare requests to try wrong, late, repeated and foreign answers, a second front,
 * and chats that somebody has left. `allow` hands a refusal back as status and reply, while
 * `session` rejects, so the two are checked differently.
 */
import { callApi, makeAccount } from "../harness/accounts.ts";
import { BACKUP_KEY, cryptoOf, SIGNING_KEYS } from "../harness/agentKeys.ts";
import { askToSignIn } from "../harness/agentSignin.ts";
import { askDirectory, callDirectory, makeAgent } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import type { Peer } from "../harness/peer.ts";
import { roomPath } from "../harness/room.ts";
import { afterQuestion, allow, allowed, invitations, isAlive, mine, read, refusal, test } from "./steps.ts";

const REQUEST = "com.wyndlark.signin_request";
/**
 * One refusal covers several cases below: a request already settled, expired, gone with its agent,
 * or not the sender's to answer.
 */
const LAPSED = refusal(404, "M_NOT_FOUND");

/** What the owner's app does: it sends the agent's own earlier answer again. */
async function handBack(owner: Peer, roomId: string, replyType: string): Promise<void> {
  // The version ties an answer to its request. Without it, an older answer of the same type could
  // be sent back.
  const request = await owner.waitFor(roomId, ({ type }) => type === `${replyType}_request`);
  const earlier = await owner.waitFor(
    roomId,
    ({ type, content }) => type === replyType && content.version === request.content.version,
  );
  // Neither event may have travelled in the clear; this is checked before the content goes out
  // again.
  expect([request.encrypted, earlier.encrypted]).toEqual([true, true]);
  await owner.send(roomId, earlier.content, replyType);
}

test("an agent signs in by its number, moves, and reads its old messages on the empty device", async ({
  front: { origin },
  peer,
  connect,
}) => {
  const ann = await peer("ann");
  const { userId, roomId } = await makeAgent(origin, ann, "Scout");
  await ann.join(roomId);
  // The agent is named without its server here and by its full id for the move below; both have to
  // work.
  const first = await connect(userId.replace(":localhost", ""), "Desk");
  const question = await ann.waitFor(roomId, ({ content }) => REQUEST in content);
  expect(question).toMatchObject({ sender: userId, type: "m.room.message", encrypted: false });
  expect(question.content[REQUEST]).toEqual({
    id: first.requestId,
    choices: expect.arrayContaining([first.number]),
    expires_ts: expect.any(Number),
  });
  // A set drops duplicates, so three means that the owner really chooses among three different
  // numbers.
  expect(new Set(question.content[REQUEST].choices).size).toBe(3);

  await allow(origin, ann, first);
  expect(await mine(origin, ann)).toEqual([
    { user_id: userId, created_ts: expect.any(Number), signed_in: true, computer: "Desk" },
  ]);
  await ann.waitFor(
    roomId,
    (event) => event.type === "com.wyndlark.signin_result" && event.content.id === first.requestId,
  );
  const atDesk = await first.running();
  // The list above, before the agent ran, had no backup in it; the first start of the agent adds
  // it.
  expect(await mine(origin, ann)).toMatchObject([{ backup: true }]);
  await ann.say(roomId, "The key is under the mat");
  await atDesk.waitFor(roomId, "The key is under the mat");
  await atDesk.say(roomId, "Noted");
  // The laptop starts with an empty store and can read old messages only through the backup.
  // Moving before the keys are up could lose them with the desk's session.
  await atDesk.backedUp();
  const identity = await cryptoOf(atDesk).getCrossSigningKeyId();

  const move = await connect(userId, "Laptop");
  // Asking alone ends nothing. The desk's session lives until the owner allows the move, and is
  // dead right after that, before the laptop is awaited.
  expect(await isAlive(origin, atDesk)).toBe(true);
  await allow(origin, ann, move);
  expect(await mine(origin, ann)).toMatchObject([{ signed_in: true, computer: "Laptop", backup: true }]);
  expect(await isAlive(origin, atDesk)).toBe(false);
  atDesk.stop();
  // Both sides have to run together, because the laptop asks the owner for its keys while it
  // starts. Awaiting `running` alone first could wait for an answer that nobody sends.
  const [atLaptop] = await Promise.all([
    move.running(),
    handBack(ann, roomId, BACKUP_KEY).then(() => handBack(ann, roomId, SIGNING_KEYS)),
  ]);
  expect(await atLaptop.texts(roomId)).toEqual(expect.arrayContaining(["The key is under the mat", "Noted"]));
  // The same key id shows that the laptop took over the agent's identity and didn't make a new
  // one.
  expect(await cryptoOf(atLaptop).getCrossSigningKeyId()).toBe(identity);
  const signedBySelf = async () =>
    (await cryptoOf(atLaptop).getDeviceVerificationStatus(userId, atLaptop.deviceId))?.signedByOwner;
  await expect.poll(signedBySelf).toBe(true);
});

test("two scripted agents work in their owner's room, and in nobody else's", async ({ front, peer, agent }) => {
  const [ann, mal] = await Promise.all([peer("ann"), peer("mal")]);
  const [lead, builder] = await Promise.all([agent(ann, "Lead"), agent(ann, "Builder")]);
  const { room_id: lure } = await mal.client.createRoom({ invite: [lead.userId] });
  // Setting room state normally takes a power level of 50. The override lowers that to 0 for the
  // status, so that invited agents can set theirs.
  const { room_id: team } = await ann.client.createRoom({
    invite: [lead.userId, builder.userId],
    initial_state: [{ type: "m.room.encryption", content: { algorithm: "m.megolm.v1.aes-sha2" } }],
    power_level_content_override: { events: { "com.wyndlark.agent_status": 0 } },
  });
  await builder.setStatus(team, { state: "done" }, "event");
  await lead.setStatus(team, { state: "working" });
  await lead.say(team, "Build it");
  expect(await builder.waitFor(team, "Build it")).toMatchObject({ encrypted: true });
  // Lead's status was set without "event" and is kept as room state under its own user id, so it
  // can be read at any time. Builder's is looked for among the events that Ann receives.
  const state = await read(front.origin, ann, `${roomPath(team)}/state/com.wyndlark.agent_status/${lead.userId}`);
  expect(state).toEqual({ state: "working" });
  expect(await ann.waitFor(team, ({ content }) => content.state === "done")).toMatchObject({ sender: builder.userId });
  // The stranger's invitation is still open, so Lead hasn't joined that room, while the owner's
  // invitation is gone from the list because it was accepted.
  expect(await invitations(front.origin, lead)).toEqual([lure]);

  const presence = () => ann.client.getUser(lead.userId)?.presence;
  await expect.poll(presence).toBe("online");
  await lead.goOffline();
  await expect.poll(presence, { timeout: 8000 }).toBe("offline");
});

test("a request takes one answer, and only the owner's", async ({ front: { origin }, peer }) => {
  const ann = await peer("ann");
  const { userId, roomId } = await makeAgent(origin, ann, "Scout");
  await ann.join(roomId);
  const running = await (await allowed(origin, ann, userId, "")).session();

  const guessed = await askToSignIn(origin, userId, "Thief");
  // Neither the agent itself nor a stranger can answer. Their attempts don't use the request up:
  // the owner's answer below is still judged by its number.
  for (const sender of [running, await makeAccount(origin, "mal")]) {
    expect(await allow(origin, sender, guessed)).toMatchObject(LAPSED);
  }
  const peek = await callDirectory(origin, "signin/wait", { request_id: guessed.requestId, secret: "" });
  expect(peek).toEqual({ status: "expired" });
  // One wrong number ends the request. This answer gets 403, and the right number sent after it
  // already gets 404.
  expect(await allow(origin, ann, { ...guessed, number: guessed.number + 1 })).toMatchObject(
    refusal(403, "M_FORBIDDEN"),
  );
  expect(await allow(origin, ann, guessed)).toMatchObject(LAPSED);
  const denied = await askToSignIn(origin, userId, "Thief");
  await callDirectory(origin, "signin/answer", { request_id: denied.requestId, allow: false }, ann);
  for (const { session, requestId } of [guessed, denied]) {
    await expect(session()).rejects.toThrow("denied");
    await ann.waitFor(roomId, ({ content }) => content.id === requestId);
  }
  expect(await isAlive(origin, running)).toBe(true);
  expect(await mine(origin, ann)).toEqual([{ user_id: userId, created_ts: expect.any(Number), signed_in: true }]);

  const twice = await askToSignIn(origin, userId, "Desk");
  // The two answers race, and either may win; sorting makes the check independent of which one
  // does. Exactly one gets 200.
  const answers = await Promise.all([allow(origin, ann, twice), allow(origin, ann, twice)]);
  expect(answers.map(({ status }) => status).toSorted()).toEqual([200, 404]);
  expect(await isAlive(origin, await twice.session())).toBe(true);
  // A session can be fetched once; the second try finds nothing left.
  await expect(twice.session()).rejects.toThrow("expired");

  // A person can't be signed in this way, not even by their own answer.
  expect(await allow(origin, ann, await askToSignIn(origin, ann.userId, "Thief"))).toMatchObject(LAPSED);
});

test("a request lapses", async ({ anotherFront, account }) => {
  const { origin } = await anotherFront({ signinTimes: { requestMs: 300 } });
  // A request lives for 300 ms at this front. Waiting until `session` rejects makes sure that the
  // answer below comes too late, without a fixed pause.
  const late = await askToSignIn(origin, (await makeAgent(origin, account, "Scout")).userId, "Desk");
  await expect(late.session()).rejects.toThrow("expired");
  expect(await allow(origin, account, late)).toMatchObject(LAPSED);
});

test("a move or a deletion at another front overtakes an allowed sign-in", async ({ front, anotherFront, account }) => {
  const [here, there] = [front.origin, (await anotherFront()).origin];
  const { userId } = await makeAgent(here, account, "Scout");
  // The steps are taken one by one here, so that the log-in token can be held back until the other
  // front has moved the agent.
  const { secret, request_id, number } = await callDirectory(here, "signin/request", { user: userId });
  await allow(here, account, { requestId: request_id, number });
  const { login_token: token } = await callDirectory(here, "signin/wait", { request_id, secret });
  const moved = await (await allowed(there, account, userId, "Laptop")).session();
  // The old token names the device of the new session. If it were still accepted, it would take
  // that device over, so the new session is checked afterwards too.
  const body = { type: "m.login.token", token, device_id: moved.deviceId };
  await expect(callApi(here, "/login", { body })).rejects.toThrow("403");
  expect(await isAlive(here, moved)).toBe(true);

  // The deletion meets one request that is allowed but not yet used, and one still unanswered. The
  // first fails at log-in, the second ends as denied.
  const unused = await allowed(here, account, userId, "Desk");
  const open = await askToSignIn(here, userId, "Attic");
  await callDirectory(there, "delete", { user_id: userId }, account);
  await expect(unused.session()).rejects.toThrow("403");
  expect(await allow(here, account, open)).toMatchObject(LAPSED);
  await expect(open.session()).rejects.toThrow("denied");
  expect(await askDirectory(here, "delete", { user_id: userId }, account)).toMatchObject(LAPSED);
});

test("a request reaches the owner who left the chat, and from an agent that hides", async ({
  front: { origin },
  account,
}) => {
  const { userId, roomId } = await makeAgent(origin, account, "Scout");
  await callApi(origin, `${roomPath(roomId)}/leave`, { token: account.accessToken });
  const running = await (await allowed(origin, account, userId, "Desk")).session();
  // The agent was still in the chat, so the owner is invited back to that same room and not to a
  // new one.
  expect(await invitations(origin, account)).toEqual([roomId]);

  await callApi(origin, `${roomPath(roomId)}/join`, { token: account.accessToken });
  const token = running.accessToken;
  // Sending now takes level 100, which only the owner has. The agent, left at the default of 0,
  // has shut itself out of its own chat.
  const ownerAlone = { users: { [account.userId]: 100 }, events_default: 100 };
  // The ways of hiding read this variable when they are called, so each round acts on the chat
  // where the last question arrived.
  let chat = roomId;
  for (const hide of [
    () => callApi(origin, `${roomPath(chat)}/leave`, { token }),
    () => callApi(origin, `${roomPath(chat)}/state/m.room.power_levels`, { method: "PUT", token, body: ownerAlone }),
    async () => {
      for (const leaver of [token, account.accessToken])
        await callApi(origin, `${roomPath(chat)}/leave`, { token: leaver });
    },
  ]) {
    await hide();
    const { requestId } = await askToSignIn(origin, userId, "Laptop");
    // `askToSignIn` returns before the question is sent. Without this wait, the list of
    // invitations could still be empty.
    await afterQuestion(origin, account, userId);
    [chat = ""] = await invitations(origin, account);
    await callApi(origin, `${roomPath(chat)}/join`, { token: account.accessToken });
    expect(JSON.stringify(await read(origin, account, `${roomPath(chat)}/messages?dir=b`))).toContain(requestId);
  }
});
