import { useEffect } from "react";
import { useLocation, useNavigate } from "react-router";
import { isRecord } from "../../app/values/isRecord.ts";
import { showTopic } from "./sidePaneStore.ts";

/** Opens the topic that the user was sent to the chat for. */
export function useTopicOnArrival(closeViewer: () => void): void {
  const { pathname, search, state } = useLocation();
  const navigate = useNavigate();
  const asked: unknown = isRecord(state) ? state.openTopic : undefined;
  useEffect(() => {
    if (typeof asked !== "string") return;
    closeViewer();
    showTopic(asked);
    // Coming back to the chat must not open it again.
    void navigate({ pathname, search }, { replace: true });
  }, [asked, closeViewer, navigate, pathname, search]);
}
