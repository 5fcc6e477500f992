import { releaseRoomStore } from "../../app/client/roomStore/roomWorker.ts";

/**
 * A page frozen in the back-forward cache must not hold transactions of the browser databases open:
 * other tabs would wait for them. So they are aborted on the way in, and a page that comes back starts afresh.
 */
export function installBfcacheGuard(): void {
  if (typeof IDBDatabase === "undefined") return;
  const running = new Set<IDBTransaction>();
  let frozen = false;

  const openTransaction = IDBDatabase.prototype.transaction;
  IDBDatabase.prototype.transaction = function transaction(...args) {
    const opened = openTransaction.apply(this, args);
    if (frozen) {
      abort(opened);
      return opened;
    }
    running.add(opened);
    const forget = () => running.delete(opened);
    opened.addEventListener("complete", forget);
    opened.addEventListener("abort", forget);
    return opened;
  };

  window.addEventListener("pagehide", (event) => {
    if (!event.persisted) return;
    frozen = true;
    running.forEach(abort);
    running.clear();
    // The transactions of its worker are out of reach from here.
    releaseRoomStore();
  });
  window.addEventListener("pageshow", (event) => {
    if (event.persisted) location.reload();
  });
}

function abort(transaction: IDBTransaction): void {
  try {
    transaction.abort();
  } catch {
    // It had ended already.
  }
}
