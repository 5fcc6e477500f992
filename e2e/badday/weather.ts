import { setTimeout as sleep } from "node:timers/promises";
import type { Fault, Interceptor } from "../../deployment/front/requestLog.ts";
import type { Front } from "../../deployment/front/startFront.ts";
import { pickFrom, seededChance } from "./chance.ts";
import type { Spell } from "./planDay.ts";
import type { Writer } from "./writer.ts";

interface World {
  front: Front;
  homeserver: { stop(): Promise<void>; start(): Promise<void> };
  writers: Writer[];
  /** The day is long for whoever waits for its end. */
  tell(news: string): void;
}

const failure = (status: number, errcode: string, more?: object): Fault => ({
  status,
  body: { errcode, error: "Bad weather", ...more },
});

/** Half of the requests get through. */
const FATES: [ReturnType<Interceptor>, ...ReturnType<Interceptor>[]] = [
  undefined,
  undefined,
  { delayMs: 300 },
  { delayMs: 2000 },
  "drop",
  "lose",
  failure(502, "M_UNKNOWN"),
  failure(429, "M_LIMIT_EXCEEDED", { retry_after_ms: 500 }),
];

/** So many messages may be written between the hour of a spell and its beginning. */
const LEAD = 15;

/** Lets all that was planned go wrong, one spell after the other. */
export class Weather {
  private readonly coming: Spell[];
  private readonly world: World;

  constructor(spells: readonly Spell[], world: World) {
    this.coming = [...spells];
    this.world = world;
  }

  /** Leaves everything in order, also when the day is called off. */
  async rage(calledOff: AbortSignal): Promise<void> {
    for (let spell = this.coming[0]; spell; spell = this.coming[0]) {
      while (this.written() < spell.after && !calledOff.aborted) await sleep(20);
      if (calledOff.aborted) return void this.coming.splice(0);
      this.coming.shift();
      this.world.tell(`${this.written()} written: ${spell.kind} for ${(spell.forMs / 1000).toFixed(1)} s`);
      await endure(spell, this.world);
    }
  }

  /** Those who write far ahead of the weather would have half of the day without it. */
  async letItCatchUp(): Promise<void> {
    while (this.written() > (this.coming[0]?.after ?? Infinity) + LEAD) await sleep(20);
  }

  private written(): number {
    return this.world.writers.reduce((count, { accepted }) => count + accepted.length, 0);
  }
}

async function endure({ kind, forMs, writer, seed }: Spell, { front, homeserver, writers }: World): Promise<void> {
  if (kind === "no server") {
    await homeserver.stop();
    await sleep(forMs);
    await homeserver.start();
  } else if (kind === "no network") {
    await writers[writer]?.setOffline(true);
    await sleep(forMs);
    await writers[writer]?.setOffline(false);
  } else {
    const chance = seededChance(seed);
    const calm = front.intercept(({ path }) => (path.startsWith("/_matrix/") ? pickFrom(chance, FATES) : undefined));
    await sleep(forMs);
    calm();
  }
}
