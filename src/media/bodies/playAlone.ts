import type { SyntheticEvent } from "react";

let playing: HTMLMediaElement | undefined;

/** For whatever begins to play: what was heard until then stops. */
export function playAlone({ currentTarget }: SyntheticEvent<HTMLMediaElement>): void {
  if (playing !== currentTarget) playing?.pause();
  playing = currentTarget;
}
