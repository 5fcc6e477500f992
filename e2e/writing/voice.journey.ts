/*
 * Drives voice notes through a real Chromium whose microphone hears a generated WAV file. Loading
 * the module writes that file and puts its path into the launch options, so it exists before a
 * browser starts. watchMicrophone wraps getUserMedia in the page that is open, so it has to run
 * before the recordings that it is to count, and its count can't be read after a reload. The
 * results are checked from two sides: by what bo receives in the room, and by what the page shows
 * as player, waiting recording or unsent count.
 */
import { renameSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { findChromium } from "../harness/findChromium.ts";
import { expect } from "../harness/journey.ts";
import { choose, test, unsentCount, write } from "../sending/chatOfTwo.ts";

const RATE = 16_000;

/** A WAV file for the microphone to hear over and over: a second of silence, then a second of a wavering tone. */
function writeSound(): string {
  // A header of 44 bytes, then two seconds of mono samples of two bytes: 44 + 2 * 2 * 16,000 =
  // 64,044. Buffer.alloc fills with zeros, so the first second is silent without being written.
  const wav = Buffer.alloc(44 + 2 * 2 * RATE);
  // Zeros hold the place of the numbers written below. In latin1 each character becomes one byte,
  // which keeps the offsets 4, 24, 28 and 40 right.
  wav.write("RIFF\0\0\0\0WAVEfmt \x10\0\0\0\x01\0\x01\0\0\0\0\0\0\0\0\0\x02\0\x10\0data", "latin1");
  // Both lengths count only what follows them: 64,044 - 8 = 64,036 here, and 64,044 - 44 = 64,000
  // for the samples.
  wav.writeUInt32LE(wav.length - 8, 4);
  wav.writeUInt32LE(RATE, 24);
  wav.writeUInt32LE(2 * RATE, 28);
  wav.writeUInt32LE(wav.length - 44, 40);
  for (let at = RATE; at < 2 * RATE; at += 1) {
    // The inner sine sways the pitch between about 150 and 490 Hz. The peak of 20,000 stays below
    // 32,767, beyond which writeInt16LE throws.
    wav.writeInt16LE(Math.round(20_000 * Math.sin(at / 8 + 60 * Math.sin(at / 900))), 44 + 2 * at);
  }
  // Every worker writes it, while the browser of another may be reading.
  const path = join(tmpdir(), "wyndlark-microphone.wav");
  // The process ID gives each worker a file of its own to write. The rename then swaps it in as a
  // whole, so a reader gets the old sound or the new one, never half of one.
  writeFileSync(`${path}.${process.pid}`, wav);
  renameSync(`${path}.${process.pid}`, path);
  return path;
}

test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: ["--use-fake-device-for-media-stream", `--use-file-for-fake-audio-capture=${writeSound()}`],
  },
});

/** Grants the microphone. The answer tells how many of its streams are on. */
async function watchMicrophone(page: Page): Promise<() => Promise<number>> {
  await page.context().grantPermissions(["microphone"]);
  // The handle refers to the living array in the page, so streams that are granted later are
  // counted too.
  const streams = await page.evaluateHandle(() => {
    const granted: MediaStream[] = [];
    const ask = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const stream = await ask(wanted);
      granted.push(stream);
      return stream;
    };
    return granted;
  });
  // Ended streams stay in the array; `active` turns false once all tracks of a stream have ended.
  return () => streams.evaluate((granted) => granted.filter(({ active }) => active).length);
}

/**
 * Retries until the text fits, so the pattern also sets how long a recording lasts at least.
 */
const recordedFor = (page: Page, time: RegExp) => expect(page.getByTestId("recording-duration")).toHaveText(time);

test("a voice note is recorded with its waveform, and can be played and sought", async ({
  chat: { page, bo, roomId },
}) => {
  const microphonesOn = await watchMicrophone(page);
  const recorderLoaded = () =>
    page.evaluate(() => performance.getEntriesByType("resource").some(({ name }) => name.includes("captureAudio")));
  // The recorder's script is fetched only once somebody records: it is absent here, and present
  // after the recording.
  expect(await recorderLoaded()).toBe(false);
  await page.getByTestId("button-start-voice").press("Enter");
  // Three seconds hold a whole round of the two-second sound, so the waveform below must show both
  // silence and tone.
  await recordedFor(page, /0:0[3-9]/);
  await page.getByTestId("button-stop-recording").click();
  expect(await recorderLoaded()).toBe(true);

  const { content } = await bo.waitFor(roomId, "voice-message.webm");
  const { duration, waveform } = content["org.matrix.msc1767.audio"];
  expect(duration).toBeGreaterThan(3000);
  expect(Math.min(...waveform)).toBeLessThan(100);
  expect(Math.max(...waveform)).toBeGreaterThan(400);
  expect(await microphonesOn()).toBe(0);

  await page.reload();
  const note = page.getByTestId("audio-voice-message.webm");
  const audio = note.locator("audio");
  await expect(note).toHaveText(/0:(0[3-9]|[1-5]\d)/);
  // A few bytes can claim millions of frames, and a browser makes room for them as soon as it has the address.
  await expect(audio).not.toHaveAttribute("src");
  // A click lands in the middle, so at least 1.5 of the 3 seconds or more. As nothing has played
  // yet, it is the seeking that has to load the sound.
  await note.getByTestId("audio-seek").click();
  await expect
    .poll(() => audio.evaluate((element: HTMLAudioElement) => !element.seeking && element.currentTime))
    .toBeGreaterThan(1);
  await note.getByRole("button", { name: "Play" }).click();
  await expect.poll(() => audio.evaluate((element: HTMLAudioElement) => element.ended)).toBe(true);
  await expect(note.getByRole("button", { name: "Play" })).toBeVisible();
  await expectAccessible(page);

  // The same sound under another name. Its label follows info.duration: 4600 ms are rounded to
  // 0:05.
  await bo.say(roomId, "Again", { ...content, body: "Again", info: { ...content.info, duration: 4600 } });
  const again = page.getByTestId("audio-Again");
  await expect(again).toHaveText("0:05");
  for (const sound of [audio, again.locator("audio")]) {
    // Without the loop, the first note could show "Play" again because it had ended, not because
    // the second one paused it.
    await sound.evaluate((element: HTMLAudioElement) => (element.loop = true));
  }
  await note.getByRole("button", { name: "Play" }).click();
  await expect(note.getByRole("button", { name: "Pause" })).toBeVisible();
  await again.getByRole("button", { name: "Play" }).click();
  await expect(again.getByRole("button", { name: "Pause" })).toBeVisible();
  await expect(note.getByRole("button", { name: "Play" })).toBeVisible();
});

test("further clicks of a double click on Send neither record nor send what comes next", async ({
  chat: { page, bo, roomId },
}) => {
  const microphonesOn = await watchMicrophone(page);
  const box = page.getByTestId("input-message");
  const send = page.getByTestId("button-send");
  await box.fill("At nine");
  // All four clicks go to the same spot. The first one sends and empties the box, after which the
  // button that starts a recording is shown.
  await send.click({ clickCount: 4 });
  await bo.waitFor(roomId, "At nine");
  await expect(page.getByTestId("button-start-voice")).toBeVisible();
  expect(await microphonesOn()).toBe(0);

  // Separate clicks in quick succession must both count, unlike those of a double click.
  for (const text of ["One", "Two"]) {
    await box.fill(text);
    await send.click();
  }
  await expect(box).toBeFocused();
  await page.keyboard.type("half-written");
  // Editing sets the half-written text aside. The first of the two clicks sends the edit and
  // brings the draft back, where the second click must not send it.
  await choose(page, "At nine", "Edit");
  await box.fill("At ten");
  await send.click({ clickCount: 2 });
  await bo.waitFor(roomId, ({ content }) => "m.new_content" in content);
  await expect(box).toHaveValue("half-written");
  await box.press("Enter");
  // "* At ten" is the body of the edit. The draft stands last and once, so only Enter has sent it.
  await expect.poll(() => bo.texts(roomId)).toEqual(["Ahoy", "At nine", "One", "Two", "* At ten", "half-written"]);
});

test("a held button sends at its release, also into a thread, and not after a slide away", async ({
  chat: { page, bo, roomId },
}) => {
  const microphonesOn = await watchMicrophone(page);
  async function hold(): Promise<void> {
    // With a thread open there are two composers, and the last one is the thread's.
    await page.getByTestId("button-start-voice").last().hover();
    await page.mouse.down();
    await recordedFor(page, /0:0[1-9]/);
  }
  await hold();
  // Away from the button, so that the release drops the recording instead of sending it.
  await page.mouse.move(600, 300);
  await page.mouse.up();
  await expect(page.getByTestId("voice-recording")).toBeHidden();
  await write(page, "Once more");
  await choose(page, "Ahoy", "Reply in thread");
  await expect(page.getByTestId("input-message")).toHaveCount(2);
  await hold();
  await page.mouse.up();
  // A note from the first hold would stand before "Once more".
  await expect.poll(() => bo.texts(roomId)).toEqual(["Ahoy", "Once more", "voice-message.webm"]);
  const [root, note] = await Promise.all([bo.waitFor(roomId, "Ahoy"), bo.waitFor(roomId, "voice-message.webm")]);
  expect(note.content["m.relates_to"]).toEqual({ rel_type: "m.thread", event_id: root.id });
  await expect(page.getByTestId("audio-voice-message.webm")).toHaveCount(1);

  // Started by key, the recording goes on with nothing held, until leaving the thread has to
  // switch the microphone off.
  await page.getByTestId("button-start-voice").last().press("Enter");
  await expect.poll(microphonesOn).toBe(1);
  await page.goBack();
  await expect.poll(microphonesOn).toBe(0);
});

test("a recording that its user leaves waits in its chat, also for the next page", async ({
  chat: { page, bo, roomId },
}) => {
  const microphonesOn = await watchMicrophone(page);
  const record = page.getByTestId("button-start-voice");
  const waiting = page.getByTestId("button-send-voice");
  await record.press("Enter");
  await recordedFor(page, /0:(0[3-9]|[1-5])/);
  await page.goBack();
  await expect.poll(microphonesOn).toBe(0);
  await page.getByTestId(`room-${roomId}`).click();
  await expect(waiting).toBeVisible();
  // Whoever comes back to write has not asked for it to go out.
  await page.keyboard.press("Space");
  await choose(page, "Ahoy", "Reply in thread");
  await expect(page.getByTestId("input-message").last()).toBeVisible();
  await page.reload();
  // One composer alone offers the recording, though a thread was opened too.
  await expect(waiting).toHaveCount(1);
  await recordedFor(page, /0:(0[3-9]|[1-5])/);
  await expectAccessible(page);
  await waiting.click();
  const { content } = await bo.waitFor(roomId, "voice-message.webm");
  expect(content["org.matrix.msc1767.audio"].duration).toBeGreaterThan(3000);
  // One note in the list: neither the space bar nor the reload has sent it before the click.
  expect(await bo.texts(roomId)).toEqual(["Ahoy", "voice-message.webm"]);
  await expect.poll(() => unsentCount(page)).toBe(0);
  const note = page.getByTestId("audio-voice-message.webm");
  await note.getByRole("button", { name: "Play" }).click();
  await expect.poll(() => note.locator("audio").evaluate((audio: HTMLAudioElement) => audio.ended)).toBe(true);

  // Also when the page ends in the middle of it.
  await record.last().press("Enter");
  await recordedFor(page, /0:(0[5-9]|[1-5])/);
  await page.reload();
  // Fewer seconds than the five before the reload will do, as the last moments may not have been
  // kept yet.
  await recordedFor(page, /0:(0[2-9]|[1-5])/);
  await page.getByTestId("button-cancel-voice").click();
  await expect.poll(() => unsentCount(page)).toBe(0);
  // Shows that cancelling has also removed what was stored. The start button is awaited first,
  // since a count of 0 would pass on a page that is still empty.
  await page.reload();
  await expect(record.first()).toBeVisible();
  await expect(waiting).toHaveCount(0);
});

test("a tap on a phone goes on recording; a refused microphone and a missing recorder are told", async ({
  person,
  room,
}) => {
  const ann = await person("ann", { phone: true });
  const { page } = ann;
  const record = page.getByTestId("button-start-voice");
  await page.getByTestId(`room-${await room([ann], { name: "Alone" })}`).tap();
  // While the site answers, a lost script loads the page anew.
  await page.route(
    ({ pathname }) => pathname === "/" || pathname.includes("captureAudio"),
    (route) => route.abort(),
  );
  // Nothing has granted the microphone yet. The recorder's script is blocked as well, but the user
  // is told of the microphone.
  await record.tap();
  await expect(page.locator(".composer").getByRole("alert")).toContainText("Microphone access is unavailable");

  const microphonesOn = await watchMicrophone(page);
  await record.tap();
  await expect(page.locator(".composer").getByRole("alert")).toContainText("Couldn’t load the recorder");
  expect(await microphonesOn()).toBe(0);

  await page.unrouteAll();
  // The failed load must not stick: the next tap fetches the script again, and recording goes on
  // after the finger has left.
  await record.tap();
  await recordedFor(page, /0:0[1-9]/);
  await page.getByTestId("button-cancel-recording").tap();
  expect(await microphonesOn()).toBe(0);
});
