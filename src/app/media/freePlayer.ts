/** Gives back at once what a player has unfolded. Browsers keep it long after the element is gone, and it can be gigabytes. */
export function freePlayer(player: HTMLMediaElement | null): void {
  player?.removeAttribute("src");
  player?.load();
}

/** The same as a ref: once the player's view goes. */
export const freedAtTheEnd = (player: HTMLMediaElement | null) => () => freePlayer(player);
