/*
 * Draws the recorder's store as a row with a button to discard, the length and a button to send.
 * In the "recording" phase it adds a dot and level bars; otherwise a text stands in the dot's
 * place. The buttons call the recorder's cancel and send directly, and whatever those change in
 * the store comes back as the next render.
 */
import { ArrowUp, Trash } from "lucide-react";
import { useStore } from "zustand";
import { classNames } from "../../app/ui/classNames.ts";
import { guardPresses } from "../../app/ui/guardPresses.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { formatSeconds } from "../../app/values/formatSeconds.ts";
import { translate } from "../../text/translate.ts";
import type { VoiceRecorder } from "./voiceRecorder.ts";

/** Takes the place of the input row while a recording runs, or waits to be sent. */
export function VoiceRow({ recorder, disabled }: { recorder: VoiceRecorder; disabled?: boolean }) {
  // This subscribes to the whole state, so the row renders again with each step of the capture,
  // about ten times a second.
  const { phase, seconds, levels, cancelling } = useStore(recorder.store);
  // Both buttons keep their places when this turns false, and only their labels and test ids
  // change. A level of 0.5 makes a bar 10 pixels high.
  const running = phase === "recording";
  return (
    <div className="voice-row" data-testid={running ? "voice-recording" : undefined}>
      <IconButton
        icon={Trash}
        className={classNames(cancelling && "armed")}
        label={translate(running ? "widgets.composer.cancelRecording" : "widgets.composer.discardRecording")}
        onClick={recorder.cancel}
        data-testid={running ? "button-cancel-recording" : "button-cancel-voice"}
      />
      {running ? <i className="dot" /> : <span className="cut">{translate("widgets.composer.voiceRecorded")}</span>}
      <span className="time" data-testid="recording-duration">
        {formatSeconds(seconds)}
      </span>
      {running && (
        <span className="levels" data-testid="recording-waveform">
          {levels.map((level, index) => (
            <i key={index} style={{ height: Math.max(3, level * 20) }} />
          ))}
        </span>
      )}
      <IconButton
        {...guardPresses()}
        icon={ArrowUp}
        className="send push"
        label={translate(running ? "widgets.composer.sendRecording" : "widgets.composer.sendVoice")}
        // One that waits must not go out with the first key of somebody who comes back to write.
        autoFocus={running}
        disabled={disabled}
        onClick={recorder.send}
        data-testid={running ? "button-stop-recording" : "button-send-voice"}
      />
    </div>
  );
}
