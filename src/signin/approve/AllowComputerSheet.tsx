/*
 * Shows a question from a separately loaded module while a sign-in request of an agent waits. The
 * request hook feeds it: answering holds the request on the screen, closing dismisses it.
 */
import { useEffect } from "react";
import { useMyAgentsStore } from "../../agents/mine/myAgentsStore.ts";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { useSheetOpenMark } from "../openSheets.ts";
import type { ComputerSigninRequest } from "./computerSigninRequests.ts";
import { useComputerSigninRequest } from "./useComputerSigninRequest.ts";

const useQuestion = lazyModule(() => import("./AllowComputerQuestion.tsx"));

/** Asks to let one of the user's agents sign in on a computer. Shows itself when there is something to ask. */
export function AllowComputerSheet() {
  const { request, hold, dismiss } = useComputerSigninRequest();
  const hasAgents = useMyAgentsStore((state) => state.agents.length > 0);
  // Having an agent is the sign that a request may come, so the question's code is fetched ahead
  // of it.
  useEffect(() => {
    if (hasAgents) useQuestion.preload();
  }, [hasAgents]);
  useSheetOpenMark("allow-computer", Boolean(request));
  // The key gives the next request a fresh question, without state left from the last.
  return request && <Question key={request.id} request={request} hold={hold} dismiss={dismiss} />;
}

interface QuestionProps {
  request: ComputerSigninRequest;
  hold(id: string): void;
  dismiss(id: string): void;
}

function Question({ request, hold, dismiss }: QuestionProps) {
  // Renders nothing until the module has arrived.
  const { loaded } = useQuestion();
  const { id } = request;
  return (
    loaded && <loaded.AllowComputerQuestion request={request} onAnswer={() => hold(id)} onClose={() => dismiss(id)} />
  );
}
