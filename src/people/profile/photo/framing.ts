export const AVATAR_CROP_MAX_ZOOM = 4;

/** Which circle of a photo is the avatar: its centre in fractions of the photo's sides. The same on every screen. */
export interface AvatarFraming {
  cx: number;
  cy: number;
  /** At 1 the circle spans the photo's shorter side. */
  zoom: number;
}

interface PhotoSize {
  width: number;
  height: number;
}

export const WHOLE_PHOTO: AvatarFraming = { cx: 0.5, cy: 0.5, zoom: 1 };

const within = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most);

/** The nearest framing whose circle lies inside the photo. */
export function clampFraming({ cx, cy, zoom }: AvatarFraming, { width, height }: PhotoSize): AvatarFraming {
  const allowed = within(zoom, 1, AVATAR_CROP_MAX_ZOOM);
  const radius = Math.min(width, height) / allowed / 2;
  const inside = (centre: number, side: number) => within(centre, radius / side, 1 - radius / side);
  return { cx: inside(cx, width), cy: inside(cy, height), zoom: allowed };
}

/** The square around the circle, in the photo's pixels. */
export function framedSquare({ cx, cy, zoom }: AvatarFraming, { width, height }: PhotoSize) {
  const side = Math.min(width, height) / zoom;
  return { left: cx * width - side / 2, top: cy * height - side / 2, side };
}
