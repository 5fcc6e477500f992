import type { MatrixClient } from "matrix-js-sdk";
import { untilAnswered } from "../../app/client/answers.ts";
import { requireClient } from "../../app/client/requireClient.ts";

type Tell = (client: MatrixClient) => Promise<void>;

/** By what was read: the latest that the server is to hear of it. */
const due = new Map<string, Tell>();

/** Tells the server how far something was read, again and again until it has heard, whatever the user does meanwhile. */
export async function tellUntilHeard(about: string, tell: Tell): Promise<void> {
  const isUnderWay = due.has(about);
  due.set(about, tell);
  if (isUnderWay) return;
  let told: Tell | undefined;
  // On a slow line more is read meanwhile.
  while (told !== due.get(about)) {
    await untilAnswered(async () => {
      told = due.get(about);
      await told?.(requireClient());
    });
  }
  due.delete(about);
}
