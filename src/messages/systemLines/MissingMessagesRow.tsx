import { translate } from "../../text/translate.ts";

/** Stands for a run of old messages that this device can't decrypt. */
export function MissingMessagesRow({ count, onLoad }: { count: number; onLoad?: () => void }) {
  return (
    <div className="missing" data-testid="missing-messages">
      {translate(onLoad ? "widgets.missing.notLoaded" : "widgets.missing.cantShow", { count })}
      {onLoad && (
        <>
          <button type="button" onClick={onLoad} data-testid="button-load-chat-history">
            {translate("widgets.missing.loadHistory")}
          </button>
          {/* Other apps leave out devices that their owner hasn't approved. */}
          <p className="text-center">{translate("widgets.missing.untilLoaded")}</p>
        </>
      )}
    </div>
  );
}
