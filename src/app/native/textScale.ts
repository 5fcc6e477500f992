const NORMAL_SIZE = 17;

/** How much larger or smaller than normal the texts are, for a system text size in pixels. */
function textScale(size: number): number {
  return Math.min(1.5, Math.max(0.85, size / NORMAL_SIZE));
}

/** Lets the app's texts follow the text size that the user chose for the whole phone. */
export function applyTextScale(): void {
  const probe = document.createElement("span");
  probe.style.cssText = "position: absolute; visibility: hidden; font: -apple-system-body";
  document.body.append(probe);
  const size = Number.parseFloat(getComputedStyle(probe).fontSize);
  probe.remove();
  if (size > 0) document.documentElement.style.setProperty("--type-scale", String(textScale(size)));
}
