/*
 * Plays one audio file behind a play button and a row of bars that works as a slider. The audio
 * element gets its address only on the first press or seek, and from then on its events drive the
 * shown state. Clicks and keys both end in seekTo, which limits the target to the known length. A
 * click made before any length is known is kept as a share and carried out once the element
 * reports one.
 */
import { Pause, Play } from "lucide-react";
import { type KeyboardEvent, type MouseEvent, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { freedAtTheEnd } from "../../app/media/freePlayer.ts";
import { formatSeconds } from "../../app/values/formatSeconds.ts";
import type { MediaContent } from "../../model/files/readMediaContent.ts";
import { translate } from "../../text/translate.ts";
import { playAlone } from "./playAlone.ts";
import { VoiceBars } from "./VoiceBars.tsx";

/** In seconds. */
const SEEK_STEPS: Readonly<Record<string, number>> = {
  ArrowLeft: -5,
  ArrowDown: -5,
  ArrowRight: 5,
  ArrowUp: 5,
  Home: -Infinity,
  End: Infinity,
};

interface VoicePlayerProps {
  src: string;
  media: MediaContent;
  uploading: boolean;
  onError(): void;
}

export function VoicePlayer({ src, media, uploading, onError }: VoicePlayerProps) {
  const audio = useRef<HTMLAudioElement>(null);
  // What a few bytes claim to hold can fill the memory as soon as a browser looks into them.
  const [wanted, setWanted] = useState(false);
  /** Where the bars were pressed before anything told the length, from 0 to 1. */
  const aim = useRef(0);
  // Set by the element's events and not by the button, so a pause from playAlone shows too. A
  // source replaced during playback fires "emptied" without "pause", which is why both reset it.
  const [playing, setPlaying] = useState(false);
  const [position, setPosition] = useState(0);
  const [fileLength, setFileLength] = useState(NaN);
  // A browser's own recordings name no length.
  const duration = Number.isFinite(fileLength) ? fileLength : (media.info.duration ?? 0) / 1000;
  const Icon = playing ? Pause : Play;

  // The element is read at mount because React has already cleared the ref when the cleanup runs
  // at unmount.
  useEffect(() => freedAtTheEnd(audio.current), []);

  /** Only with its address does the player take what it is told. */
  function load(): void {
    // Without flushSync the address would reach the element only after the handler, and the play()
    // or seek that follows would meet an element without a source.
    if (!wanted) flushSync(() => setWanted(true));
  }

  function toggle(): void {
    load();
    if (playing) audio.current?.pause();
    // A file that can't be played says so by its own event; any other refusal leaves the button at "play".
    else audio.current?.play().catch(() => {});
  }

  function seekTo(seconds: number): void {
    load();
    // With no known length there is no target to work out, but load() has already run, so the
    // length can still arrive.
    if (!audio.current || duration === 0) return;
    // The limits also turn the infinite steps into the two ends: in 60 seconds, End gives 60 and
    // Home gives 0, and ArrowRight at 58 stops at 60.
    const target = Math.min(duration, Math.max(0, seconds));
    audio.current.currentTime = target;
    // Moves the bars at once instead of waiting for the next time update.
    setPosition(target);
  }

  function seekByClick({ currentTarget, clientX }: MouseEvent): void {
    const { left, width } = currentTarget.getBoundingClientRect();
    const share = (clientX - left) / width;
    // With a length of 0 the call below only loads the file; onDurationChange picks up this share.
    // A press 50 pixels into bars 200 wide gives 0.25.
    if (duration === 0) aim.current = share;
    seekTo(share * duration);
  }

  function seekByKey(event: KeyboardEvent): void {
    const step = SEEK_STEPS[event.key];
    if (step === undefined) return;
    // Keeps the arrows, Home and End from scrolling the page; keys outside the table have returned
    // above and keep their usual effect.
    event.preventDefault();
    seekTo(position + step);
  }

  return (
    <div className="voice" data-testid={`audio-${media.body}`}>
      <audio
        ref={audio}
        src={wanted ? src : undefined}
        preload="metadata"
        onPlay={(event) => {
          playAlone(event);
          setPlaying(true);
        }}
        onPause={() => setPlaying(false)}
        onEmptied={() => setPlaying(false)}
        onTimeUpdate={(event) => setPosition(event.currentTarget.currentTime)}
        onDurationChange={({ currentTarget }) => {
          setFileLength(currentTarget.duration);
          // An infinite length can't be multiplied into a position, so the share waits for a
          // finite one. With 0.25 and 40 seconds, playback goes to 10.
          if (aim.current && Number.isFinite(currentTarget.duration)) {
            currentTarget.currentTime = aim.current * currentTarget.duration;
            // Cleared after use, or a later change of the length would throw the listener back to
            // this place.
            aim.current = 0;
          }
        }}
        onError={onError}
      />
      <button
        type="button"
        className="knob"
        aria-label={translate(playing ? "widgets.message.pause" : "widgets.message.play")}
        onClick={toggle}
        data-testid="button-audio-play"
      >
        <Icon className="icon s14" aria-hidden />
        {uploading && <i className="spin" />}
      </button>
      <div
        className="bars"
        role="slider"
        tabIndex={0}
        aria-label={translate("widgets.message.seek")}
        aria-valuemin={0}
        aria-valuemax={Math.floor(duration)}
        aria-valuenow={Math.floor(position)}
        aria-valuetext={formatSeconds(position)}
        onClick={seekByClick}
        onKeyDown={seekByKey}
        data-testid="audio-seek"
      >
        <VoiceBars waveform={media.waveform} played={duration > 0 ? position / duration : 0} />
      </div>
      <span>{formatSeconds(playing ? position : Math.round(duration))}</span>
    </div>
  );
}
