import type { MatrixClient, Room } from "matrix-js-sdk";
import { onLineBack } from "../../app/client/onLineBack.ts";
import { heldThread } from "./heldThreads.ts";
import { isInService } from "./isInService.ts";
import type { Thread, WantedEvent } from "./Thread.ts";

const RETRIES = 6;
/** For the connection, and for keys, which take longer to arrive. */
const RETRY_DELAYS = { failed: { first: 2000, longest: 60_000 }, undecrypted: { first: 15_000, longest: 300_000 } };

/** "undecrypted" when the device lacks keys: what can be read was taken all the same. */
export type LoadOutcome = "done" | keyof typeof RETRY_DELAYS;

interface Load {
  running?: Promise<LoadOutcome>;
  /** Asked for since the running read began, and what the last one failed to get. */
  wanted: Set<WantedEvent>;
  failures: number;
  cancelRetry?: () => void;
}

interface ThreadLoadsOptions {
  /** Reads all replies; otherwise only the newest few hundred. */
  toEnd: boolean;
  /** Gets each thread as it was read, also when some of it can't be decrypted yet. */
  take(room: Room, thread: Thread): void;
}

/** Reads threads, each once at a time, and again after a failure. */
export class ThreadLoads {
  private readonly loads = new Map<string, Load>();
  private readonly options: ThreadLoadsOptions;

  constructor(options: ThreadLoadsOptions) {
    this.options = options;
  }

  /** Never fails. It costs no request when the thread holds the wanted event already. */
  async load(client: MatrixClient, room: Room, rootId: string, wanted: WantedEvent = "newest"): Promise<LoadOutcome> {
    if (!isInService(client)) return "failed";
    const key = `${room.roomId}|${rootId}`;
    const load = this.loads.get(key) ?? { wanted: new Set(), failures: 0 };
    this.loads.set(key, load);
    load.wanted.add(wanted);
    load.running ??= this.run(client, room, rootId, load);
    return await load.running;
  }

  private async run(client: MatrixClient, room: Room, rootId: string, load: Load): Promise<LoadOutcome> {
    load.cancelRetry?.();
    let outcome: LoadOutcome;
    do {
      const wanted = [...load.wanted];
      load.wanted.clear();
      outcome = await this.read(client, room, rootId, wanted);
      // Whoever asks next may want only what is held already.
      if (outcome === "failed") for (const one of wanted) load.wanted.add(one);
    } while (outcome !== "failed" && load.wanted.size > 0 && isInService(client));
    load.running = undefined;
    load.failures = outcome === "done" ? 0 : load.failures + 1;
    if (outcome !== "done") this.retryLater(client, room, rootId, load, outcome);
    return outcome;
  }

  private async read(client: MatrixClient, room: Room, rootId: string, wanted: WantedEvent[]): Promise<LoadOutcome> {
    const thread = heldThread(client, room, rootId);
    try {
      await thread.read(wanted, this.options);
      if (!isInService(client)) return "failed";
      this.options.take(room, thread);
    } catch {
      return "failed";
    }
    return thread.hasUndecrypted ? "undecrypted" : "done";
  }

  private retryLater(
    client: MatrixClient,
    room: Room,
    rootId: string,
    load: Load,
    reason: keyof typeof RETRY_DELAYS,
  ): void {
    const { first, longest } = RETRY_DELAYS[reason];
    const again = async () => {
      load.cancelRetry?.();
      if (!isInService(client)) return;
      if (reason === "undecrypted") await heldThread(client, room, rootId).decryptAgain();
      await this.load(client, room, rootId, reason === "undecrypted" ? rootId : "newest");
    };
    const wait = Math.min(longest, first * 2 ** (load.failures - 1));
    const timer = load.failures <= RETRIES ? setTimeout(again, wait) : undefined;
    // The line can be lost for longer, and the news that came just before is told only once.
    const stopWaiting = reason === "failed" ? onLineBack(() => void again()) : undefined;
    load.cancelRetry = () => {
      clearTimeout(timer);
      stopWaiting?.();
    };
  }
}
