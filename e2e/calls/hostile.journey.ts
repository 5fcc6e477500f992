/*
 * Lets a client called mallory send a forged ring marker and a row of malformed invitations to
 * ann's page, then has bo place a real voice call. The texts of the incoming-call dialog and the
 * page's errors are gathered from before the first send, so they cover the whole of that stretch.
 * Afterwards mallory sends one well-formed invitation, to see that a press at the moment the
 * dialog appears doesn't answer it.
 */
import { pressAsItComesUp } from "../harness/pressAsItComesUp.ts";
import { call, devicesInUse, endedWith, expect, expectHungUp, expectMedia, openChat, test } from "./steps.ts";

/**
 * It has no m= line, so it offers neither sound nor picture. Entries below that leave `offer`
 * alone go out with this one.
 */
const SDP_WITHOUT_MEDIA = "v=0\r\no=- 1 1 IN IP4 127.0.0.1\r\ns=-\r\nt=0 0\r\n";
/** As a browser makes it. */
const AUDIO_SDP = `v=0
o=- 1 1 IN IP4 127.0.0.1
s=-
t=0 0
a=group:BUNDLE 0
m=audio 9 UDP/TLS/RTP/SAVPF 111
c=IN IP4 0.0.0.0
a=ice-ufrag:abcd
a=ice-pwd:abcdefghijklmnopqrstuvwx
a=fingerprint:sha-256 ${Array.from({ length: 32 }, () => "AB").join(":")}
a=setup:actpass
a=mid:0
a=sendrecv
a=msid:stream track
a=rtcp-mux
a=rtpmap:111 opus/48000/2
`.replaceAll("\n", "\r\n");
const METADATA = "org.matrix.msc3077.sdp_stream_metadata";

/** Laid over an invitation that is otherwise in order. */
const BROKEN_INVITES: object[] = [
  { offer: undefined },
  { offer: null },
  { offer: [] },
  { offer: { type: "offer", sdp: 5 } },
  { offer: { type: "offer", sdp: "m=audio" } },
  { offer: { type: "answer", sdp: SDP_WITHOUT_MEDIA } },
  { [METADATA]: "none" },
  { [METADATA]: { stream: null } },
  { offer: { type: "offer", sdp: AUDIO_SDP }, [METADATA]: { other: {} } },
  { [METADATA]: { constructor: { fromEntries: 0, entries: 0 } } },
  { call_id: { toString: 5 } },
  { call_id: null },
  { lifetime: "long", capabilities: 5 },
  { version: {}, party_id: [] },
  { invitee: 5 },
  { conf_id: "room" },
];

test("broken invitations and a forged marker ring nowhere, no stray press answers, and the next real call gets through", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo, mallory] = await Promise.all([person("ann"), person("bo"), peer("mallory")]);
  const [shared, roomId] = [await room([mallory, ann], { direct: true }), await room([ann, bo], { direct: true })];
  const failures: Error[] = [];
  ann.page.on("pageerror", (error) => failures.push(error));
  // The handle refers to the array inside the page, which goes on growing after this call returns.
  // An absent dialog is recorded as an empty string.
  const rings = await ann.page.evaluateHandle(() => {
    const texts: string[] = [];
    const look = () => texts.push(document.querySelector('[data-testid="modal-incoming-call"] p')?.textContent ?? "");
    new MutationObserver(look).observe(document.body, { childList: true, subtree: true });
    return texts;
  });
  await openChat(bo, roomId);

  await mallory.sendInClear(shared, { call_id: "forged", video: true, lifetime: 60_000 }, "im.wyndlark.call.ring");
  const invite = { party_id: "M", version: "1", lifetime: 60_000 };
  const offer = { type: "offer", sdp: SDP_WITHOUT_MEDIA };
  // The flaw is spread last, so it wins: entry 5 goes out as `broken-5` with an offer of type
  // "answer", while entry 10 replaces the `call_id` itself.
  for (const [index, flaw] of BROKEN_INVITES.entries()) {
    await mallory.send(shared, { ...invite, call_id: `broken-${index}`, offer, ...flaw }, "m.call.invite");
  }

  await call(bo, ann, "voice");
  await ann.page.getByTestId("button-answer-call").click();
  await expectMedia(ann.page, "voice");
  await bo.page.getByTestId("button-hangup").click();
  await endedWith(ann, "Call ended");
  await expectHungUp(ann, bo);
  expect(failures).toEqual([]);
  // The set folds repeated looks at one dialog together. Had an invitation of mallory's rung, a
  // second text would be left here.
  const callers = new Set(await rings.jsonValue());
  expect([...callers].filter(Boolean)).toEqual([`${bo.username} is calling you`]);

  const sound = {
    call_id: "sound",
    offer: { type: "offer", sdp: AUDIO_SDP },
    [METADATA]: { stream: { purpose: "m.usermedia" } },
  };
  // Awaiting this before the invitation is sent would hang, as the button comes only with the
  // dialog.
  const pressed = pressAsItComesUp(ann.page, "button-answer-call");
  await mallory.send(shared, { ...invite, ...sound }, "m.call.invite");
  await pressed;
  await expect(ann.page.getByTestId("modal-incoming-call")).toContainText(mallory.username);
  expect(await devicesInUse(ann.page)).toEqual([]);
  await mallory.send(
    shared,
    { call_id: "sound", party_id: "M", version: "1", reason: "x".repeat(30_000) },
    "m.call.hangup",
  );
  await endedWith(ann, "Missed call");
});
