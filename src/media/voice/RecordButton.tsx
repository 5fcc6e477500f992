import { Mic } from "lucide-react";
import type { PointerEvent, SyntheticEvent } from "react";
import { guardPresses } from "../../app/ui/guardPresses.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { translate } from "../../text/translate.ts";
import { followRecordPress } from "./followRecordPress.ts";
import type { VoiceRecorder } from "./voiceRecorder.ts";

const suppress = (event: SyntheticEvent) => event.preventDefault();

export function RecordButton({ recorder, disabled }: { recorder: VoiceRecorder; disabled: boolean }) {
  function startRecordPress(event: PointerEvent): void {
    if (disabled || event.button !== 0) return;
    event.preventDefault();
    followRecordPress(recorder, event.nativeEvent);
  }

  return (
    <IconButton
      {...guardPresses()}
      icon={Mic}
      className="touch-none select-none"
      label={translate("widgets.composer.recordLabel")}
      title={translate("widgets.composer.recordTip")}
      disabled={disabled}
      onPointerDown={startRecordPress}
      // A click that no pointer made comes from the keyboard.
      onClick={({ detail }) => detail === 0 && recorder.start("widgets.composer.micUnavailable")}
      // The click of a tap would land on the send button, which stands here by then.
      onTouchEnd={suppress}
      onContextMenu={suppress}
      data-testid="button-start-voice"
    />
  );
}
