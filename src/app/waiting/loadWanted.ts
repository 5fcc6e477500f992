import { getClient } from "../client/clientState.ts";
import { sessionSteps } from "../session/sessionSteps.ts";
import { loadOptional } from "./loadOptional.ts";
import { noteReload, untilNextReload } from "./reloadClock.ts";

/**
 * Loads a script that the user waits for. One that a new release has taken off the server comes with a new page only, so the
 * page loads anew. Where that can't help, or would end a call, the failure goes to the caller.
 */
export async function loadWanted<Module>(load: () => Promise<Module>): Promise<Module> {
  try {
    return await loadOptional(load);
  } catch (failure) {
    const steps = getClient() && sessionSteps();
    // Without the server a new page would be the browser's error page; this one can say what is wrong.
    if (untilNextReload() > 0 || steps?.holdsClient.now() || !(await siteAnswers()) || !noteReload()) throw failure;
    await Promise.allSettled((steps?.beforeHandOver ?? []).map(async (step) => step()));
    location.reload();
    return await new Promise<never>(() => {});
  }
}

async function siteAnswers(): Promise<boolean> {
  try {
    return (await fetch("/", { method: "HEAD", cache: "no-store" })).ok;
  } catch {
    return false;
  }
}
