import { useSlow } from "../../app/waiting/useSlow.ts";
import { translate } from "../../text/translate.ts";

/** After a while of waiting: says so, and offers a way out. */
export function SlowNote({ waiting, onCancel }: { waiting: boolean; onCancel: () => void }) {
  if (!useSlow(waiting)) return null;
  return (
    <p role="status" className="flex items-center justify-center type-note text-dimmed">
      {translate("auth.login.slow")}
      <button type="button" className="text-button" onClick={onCancel}>
        {translate("auth.cancel")}
      </button>
    </p>
  );
}
