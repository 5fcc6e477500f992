/*
 * Runs tidyDuplicateDMs over a table of chats and checks what becomes of a chat that waits for Bo
 * once he is in another one. A real client works against a fake fetch, which picks its answer by
 * the address and notes the join rules it is sent, while leaving and sending messages are spied
 * on. Rooms, local messages and the draft must all be in place before tidyDuplicateDMs is called.
 * Local messages, storage and session outlive a case, so each case sets them anew.
 */
import { createClient, KnownMembership, MatrixEvent, PendingEventOrdering, Room } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { newOwnMessage, ownMessages } from "../../media/sending/own/ownMessages.ts";
import { getDraft, saveDraft } from "../../model/unsent/drafts.ts";
import { tidyDuplicateDMs } from "./duplicateChats.ts";

const ME = "@me:hs";
const BO = "@bo:hs";
const MO = "@mo:hs";

/**
 * The user's own words carry a transaction ID by default, as an event does that this very device
 * has sent. The case with another device's words empties that field again, and there the user has
 * to stay.
 */
const said = (sender: string, more = {}) => ({
  event_id: `$by${sender}`,
  sender,
  type: "m.room.message",
  content: { msgtype: "m.text", body: `From ${sender}`, ...more },
  unsigned: sender === ME ? { transaction_id: "m1.1" } : {},
});

interface Chat {
  words?: object[];
  /** By the server's word at each look. */
  bo?: string[];
  /**
   * Decides three expectations at once: whether the chat is left, which chat holds the draft in
   * the end, and which join rule was set last.
   */
  leaves: boolean;
  /**
   * Read as yes or no below: where it is set, exactly one message must go out, and that to
   * "!kept".
   */
  carried?: number;
  /** The chat that he is in. */
  inClear?: true;
  /** He was in it once. */
  heard?: true;
  /** He was in it, left, and was invited back. */
  listed?: true;
  /** The sync hasn't brought the user's words back yet. */
  unconfirmed?: true;
  /** The user has begun to write there. */
  draft?: true;
  /** The user has asked a third person in. */
  mo?: true;
}

const CHATS: Record<string, Chat> = {
  "an empty one": { leaves: true },
  "one that he left again": { bo: ["leave"], leaves: true },
  "one that he has just come into": { bo: ["join"], leaves: false },
  "one that he comes into in this moment": { bo: ["invite", "join"], leaves: false },
  "one with words that he hasn't heard": { words: [said(ME)], leaves: true, carried: 1 },
  "one with words that he hasn't heard, when the other chat is in clear": {
    words: [said(ME)],
    inClear: true,
    leaves: false,
  },
  "one with words that he has heard": { words: [said(ME)], heard: true, leaves: false },
  "one with words from before he left it": { words: [said(ME)], listed: true, leaves: false },
  "one with words that have just gone out": { words: [said(ME)], unconfirmed: true, leaves: true, carried: 1 },
  "one with a half-written message": { draft: true, leaves: true },
  "one with a half-written message, when the other chat is in clear": { draft: true, inClear: true, leaves: false },
  "one that waits for somebody else as well": { words: [said(ME)], mo: true, leaves: false },
  "one with his words": { words: [said(BO)], leaves: false },
  "one with an answer": { words: [said(ME, { "m.relates_to": { "m.in_reply_to": {} } })], leaves: false },
  "one with another device's words": { words: [{ ...said(ME), unsigned: {} }], leaves: false },
};

test.each(Object.entries(CHATS))("of the chats that waited for somebody, %s", async (_, chat) => {
  // Copied, because the looks are used up by shift, which would otherwise change the table itself.
  const looks = [...(chat.bo ?? ["invite"])];
  const joinRules: string[] = [];
  const fetchFn: typeof fetch = async (address, request) => {
    const path = decodeURIComponent(new URL(String(address)).pathname);
    // Looks at the whole address, since the pathname below lacks the query. It has to come before
    // the membership branch: a request for the full event that also names m.room.member would use
    // up one of the looks there.
    if (String(address).includes("format=event")) {
      const prev_content = chat.heard && { membership: "join" };
      return Response.json({ content: { membership: "invite" }, unsigned: { prev_content } });
    }
    // The last answer stays and repeats. With "invite", "join" the first look lets the chat be
    // closed, and the second finds Bo inside, so it is opened again and kept.
    if (path.includes("/m.room.member/")) {
      return Response.json({ membership: looks.length > 1 ? looks.shift() : looks[0] });
    }
    if (path.includes("/m.room.join_rules")) {
      joinRules.push((await new Response(request?.body).json()).join_rule);
      return Response.json({ event_id: "$rules" });
    }
    // Whatever else is asked for gets the case's words, so a request for messages finds them in
    // either chat.
    return Response.json({ chunk: chat.words ?? [] });
  };
  const client = createClient({ baseUrl: "http://localhost", userId: ME, fetchFn });
  const addRoom = (roomId: string, bo: string) => {
    const room = new Room(roomId, client, ME, { pendingEventOrdering: PendingEventOrdering.Detached });
    const event = (type: string, content: object, state_key: string, sender = ME) =>
      new MatrixEvent({ type, content, state_key, sender, room_id: roomId, event_id: `$${type}${state_key}` });
    // Both rooms bear the mark for Bo. A third person is asked into "!waiting" alone, and
    // encryption is missing from "!kept" alone, so each option changes one side of the pair.
    const events = [
      event("m.room.create", { tamsel_pending_invitee: BO }, ""),
      event("m.room.member", { membership: "join" }, ME),
      event("m.room.member", { membership: bo }, BO, bo === "join" ? BO : ME),
      ...(chat.mo && bo !== "join" ? [event("m.room.member", { membership: "invite" }, MO)] : []),
      ...(chat.inClear && bo === "join" ? [] : [event("m.room.encryption", { algorithm: "m.megolm.v1.aes-sha2" }, "")]),
    ];
    // The state is set directly first; the timeline then takes the same events without applying
    // them a second time.
    room.currentState.setStateEvents(events);
    void room.addLiveEvents(events, { addToState: false });
    room.updateMyMembership(KnownMembership.Join);
    client.store.storeRoom(room);
  };
  // Bo's membership tells the two apart: "!waiting" has one joined member and so counts as
  // waiting, "!kept" has two and is passed over.
  addRoom("!waiting", "invite");
  addRoom("!kept", "join");
  const leave = vi.spyOn(client, "leave").mockResolvedValue({});
  const send = vi.spyOn(client, "sendMessage").mockResolvedValue({ event_id: "$copy" });
  vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(true);
  if (chat.listed) {
    client.store.storeAccountDataEvents([new MatrixEvent({ type: "m.direct", content: { [BO]: ["!waiting"] } })]);
  }
  ownMessages.clear();
  // The same ID as in the server's copy of the user's words, so both stand for one message. Its
  // status is "sent", otherwise the chat would count as busy and couldn't be left.
  if (chat.unconfirmed) {
    const { row } = newOwnMessage("m1.1", { roomId: "!waiting", sender: ME, content: {}, timestamp: 1 });
    ownMessages.set("m1.1", { txnId: "m1.1", row: { ...row, sendStatus: "sent" } });
  }

  localStorage.clear();
  useSessionStore.setState({ userId: ME });
  if (chat.draft) saveDraft(ME, "!waiting", { text: "Are you", mentions: [] });

  await tidyDuplicateDMs(client);
  const draftIn = (roomId: string) => getDraft(ME, roomId)?.text;
  // Without a draft both sides are undefined, so this also shows that none has appeared from
  // nowhere.
  expect(draftIn(chat.leaves ? "!kept" : "!waiting")).toBe(chat.draft && "Are you");
  expect(leave.mock.calls).toEqual(chat.leaves ? [["!waiting"]] : []);
  expect(send.mock.calls.map(([roomId]) => roomId)).toEqual(chat.carried ? ["!kept"] : []);
  // Nobody could come into a chat that stays closed.
  expect(joinRules.at(-1) ?? "invite").toBe(chat.leaves ? "private" : "invite");
});
