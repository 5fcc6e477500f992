/*
 * Shows what the share store holds: the picker while a share waits, a toast naming files that
 * couldn't be read, and a toast on where the last share went. Both toasts end by a timer that
 * calls back into the store. The picker's code is loaded separately, with a way to retry when that
 * fails.
 */
import { useEffect } from "react";
import { useNavigate } from "react-router";
import { chatPath } from "../../app/links/chatPath.ts";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { joinNames } from "../../text/nameList.ts";
import { translate } from "../../text/translate.ts";
import { type SharedContent, useShareStore } from "./shareStore.ts";

const SENT_MS = 4000;
const TROUBLE_MS = 8000;

const usePicker = lazyModule(() => import("./SharePicker.tsx"));

const { read, tell } = useShareStore.getState();

/** Shows itself when another app has shared something, and tells afterwards where that went. */
export function ShareSheet() {
  const { shared, sentTo, unreadable } = useShareStore();
  const navigate = useNavigate();

  useEffect(() => {
    // The trailing null is the argument for tell, so the timer runs tell(null). A failure stays
    // for 8 seconds instead of 4.
    const timer = sentTo && setTimeout(tell, sentTo.failed ? TROUBLE_MS : SENT_MS, null);
    // A new report cancels the timer of the one before, which would otherwise cut it short.
    return () => clearTimeout(timer ?? undefined);
  }, [sentTo]);
  useEffect(() => {
    const timer = unreadable && setTimeout(read, TROUBLE_MS);
    return () => clearTimeout(timer ?? undefined);
  }, [unreadable]);

  function openChat(roomId: string): void {
    // The toast has served its purpose, so it need not wait for its timer.
    tell(null);
    void navigate(chatPath(roomId));
  }

  return (
    <>
      {shared && <LazyPicker shared={shared} />}
      {unreadable && (
        <p className="toast share-toast upper" role="status" aria-live="polite" data-testid="share-unreadable">
          {translate("share.unreadable", { names: joinNames(unreadable) })}
        </p>
      )}
      {sentTo && (
        <p className="toast share-toast" role="status" data-testid="share-sent">
          <span>{translate(sentTo.failed ? "share.notSent" : "share.sentTo", { name: sentTo.name })}</span>
          <button type="button" onClick={() => openChat(sentTo.roomId)} data-testid="button-share-open">
            {translate("share.open")}
          </button>
        </p>
      )}
    </>
  );
}

function LazyPicker({ shared }: { shared: SharedContent }) {
  const { loaded, failed, retry } = usePicker();
  if (loaded) return <loaded.SharePicker shared={shared} />;
  // Nothing is shown while the picker loads; only a failure needs the user.
  if (!failed) return null;
  return (
    <p className="toast share-toast" role="alert">
      <span>{translate("chats.notLoaded")}</span>
      <button type="button" onClick={retry}>
        {translate("chats.retry")}
      </button>
    </p>
  );
}
