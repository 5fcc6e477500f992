/*
 * Measures how long a press on Allow takes to show its outcome on two sites: the one the harness
 * opens by default and the one in the folder given by SITE_B. Both pages show the same chat of the
 * same account, and the presses alternate between them, so a slower spell of the machine weighs on
 * both. The numbers are printed in sorted order and no speed is asserted.
 */
import { startFront } from "../../deployment/front/startFront.ts";
import { openChat } from "../bubble/bubbles.ts";
import { test } from "../harness/journey.ts";
import { cardIn, cardOf, request } from "../cards/cards.ts";
import { timeFromClick } from "../../bench/timeFromClick.ts";

test("speed", async ({ person, anotherDevice, peer, room, homeserver }) => {
  test.setTimeout(900_000);
  const front = await startFront({ homeserver, site: { folder: process.env.SITE_B ?? "" } });
  const [ann, heron] = await Promise.all([person("ann"), peer("heron")]);
  const roomId = await room([ann, heron], { name: "Harbour" });
  const b = await anotherDevice(ann, { baseURL: front.origin });
  const pages = [ann.page, b.page];
  for (const page of pages) await openChat(page, roomId);
  const ids: string[] = [];
  const count = Number(process.env.CARDS ?? 500);
  const last = 60;
  // With the default of 500, requests 0 to 439 expired long ago and the last 60 are open. The
  // presses use the last 40, so they land on open cards.
  for (let n = 0; n < count; n += 1) ids.push(await heron.send(roomId, cardOf(request(`Request ${n}`, ann, n < count - last ? { expires_at: 1 } : {}))));
  for (const page of pages) await cardIn(page, ids.at(-1)!).waitFor();
  await ann.page.waitForTimeout(20_000);
  const times: number[][] = [[], []];
  const cpu: Record<string, number[]>[] = [{}, {}];
  const sessions = [];
  for (const page of pages) {
    const cdp = await page.context().newCDPSession(page);
    // Counts the CPU time of the thread instead of elapsed time. The protocol accepts this only
    // before `Performance.enable`.
    await cdp.send("Performance.setTimeDomain", { timeDomain: "threadTicks" });
    await cdp.send("Performance.enable");
    sessions.push(cdp);
  }
  const metrics = async (n: number) => Object.fromEntries((await sessions[n]!.send("Performance.getMetrics")).metrics.map(({ name, value }) => [name, value]));
  for (const [n, id] of ids.slice(-40).entries()) {
    const page = pages[n % 2]!;
    const allow = cardIn(page, id).getByRole("button", { name: "Allow" });
    await allow.waitFor();
    const before = await metrics(n % 2);
    const { clicked, painted } = await timeFromClick(allow, `[data-event-id="${id}"] .outcome`);
    times[n % 2]!.push(Math.round(painted - clicked));
    const after = await metrics(n % 2);
    // The metrics are running totals in seconds, so the difference belongs to this press. It ends
    // up in milliseconds with one decimal: 0.01234 s gives 123.4, rounded to 123, then 12.3.
    for (const name of ["TaskDuration", "ScriptDuration", "LayoutDuration", "RecalcStyleDuration"]) (cpu[n % 2]![name] ??= []).push(Math.round((after[name]! - before[name]!) * 10_000) / 10);
    await page.waitForTimeout(2500);
  }
  for (const of of times) console.log("sorted", of.toSorted((x, y) => x - y).join(" "));
  for (const each of cpu) for (const [name, of] of Object.entries(each)) console.log(name, of.toSorted((x, y) => x - y).join(" "));
  await front.stop();
});
