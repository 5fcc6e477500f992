/*
 * Measures how long the topics panel takes to show 200 rows and prints the figures, without a
 * limit that could fail. A peer first fills a room with 200 topics, each with one change. Every
 * run then loads the app anew, holds back its Matrix requests and times a first and a second
 * opening of the panel; one run also records a CPU profile.
 */
import { test } from "../harness/journey.ts";
import { changeTopic, openChat, startTopic } from "./topics.ts";

test("speed", async ({ person, peer, room }) => {
  test.setTimeout(580_000);
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Yard" });
  // An iterator and not an array, because the six workers below share it: each loop takes the next
  // index that is left, so every topic is started once, with up to six under way at a time. Over
  // an array, each worker would start all 200.
  const left = Array.from({ length: 200 }, (_, index) => index).values();
  await Promise.all(
    [1, 2, 3, 4, 5, 6].map(async () => {
      for (const index of left) {
        const rootId = await startTopic(bo, roomId, `Topic ${index}`);
        await changeTopic(bo, roomId, rootId, { status: "working", note: "on it" });
      }
    }),
  );
  await openChat(page, roomId);
  await page.getByTestId("topic-summary").click();
  await page.waitForFunction(() => document.querySelectorAll('[data-testid="topic-row"]').length === 200, null, {
    timeout: 120_000,
  });
  await page.waitForTimeout(4000);
  await page.getByTestId("button-topics-close").click();
  const cdp = await page.context().newCDPSession(page);
  await cdp.send("Performance.enable", { timeDomain: "threadTicks" });
  // The protocol gives durations in seconds, hence the factor for milliseconds. The other metrics
  // are multiplied too, but only the four durations named below are read.
  const metrics = async () => Object.fromEntries((await cdp.send("Performance.getMetrics")).metrics.map(({ name, value }) => [name, value * 1000]));
  const runs: number[] = [];
  const again: number[] = [];
  for (let run = 0; run < 7; run += 1) {
    await page.goto("/chats");
    await page.locator('[data-testid="chat-list"][aria-busy="false"]').waitFor();
    await page.waitForTimeout(1500);
    // A handler that neither answers nor continues leaves the request pending, so no sync can
    // disturb the measurement. It comes after the chat list has loaded and is removed at the end
    // of the round, or the next load would hang.
    await page.route("**/_matrix/**", () => undefined);
    await openChat(page, roomId);
    await page.getByTestId("topic-summary").waitFor();
    await page.waitForTimeout(1500);
    const measure = () =>
      page.evaluate(async () => {
        const button = document.querySelector<HTMLElement>('[data-testid="topic-summary"]');
        const start = performance.now();
        button?.click();
        for (;;) {
          // A timeout set inside an animation frame normally runs after that frame was laid out
          // and painted, so the time includes the drawing and not just the new nodes.
          await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
          if (document.querySelectorAll('[data-testid="topic-row"]').length === 200) return performance.now() - start;
        }
      });
    const before = await metrics();
    runs.push(await measure());
    const after = await metrics();
    console.log(["TaskDuration", "ScriptDuration", "LayoutDuration", "RecalcStyleDuration"].map((name) => `${name} ${Math.round((after[name] ?? 0) - (before[name] ?? 0))}`).join(", "));
    // The sixth of seven runs gets an extra opening under the profiler. Its time is in neither
    // list, as the profiler slows the page down.
    if (run === 5) {
      await page.getByTestId("button-topics-close").click();
      await cdp.send("Profiler.enable");
      await cdp.send("Profiler.setSamplingInterval", { interval: 200 });
      await cdp.send("Profiler.start");
      await measure();
      const { profile } = await cdp.send("Profiler.stop");
      const own = new Map<string, number>();
      const byId = new Map(profile.nodes.map((node) => [node.id, node]));
      profile.samples?.forEach((id, index) => {
        const frame = byId.get(id)?.callFrame;
        const key = `${frame?.functionName} ${frame?.url.split("/").pop()}:${frame?.lineNumber}`;
        // Adds up the time of the samples in which a function was on top of the stack, so this is
        // its own time without its callees. Deltas are in microseconds: 200 and 250 add 0.45 ms.
        // File and line keep functions of the same name apart.
        own.set(key, (own.get(key) ?? 0) + (profile.timeDeltas?.[index] ?? 0) / 1000);
      });
      console.log([...own].toSorted((one, other) => other[1] - one[1]).slice(0, 25).map(([name, ms]) => `${ms.toFixed(1)} ${name}`).join("\n"));
    }
    await page.getByTestId("button-topics-close").click();
    again.push(await measure());
    await page.unroute("**/_matrix/**");
  }
  console.log("first", runs.map(Math.round), "again", again.map(Math.round));
  await page.screenshot({ path: "/tmp/j/T4/speed.png" });
});
