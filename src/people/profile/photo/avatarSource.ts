import type { MatrixClient } from "matrix-js-sdk";
import { isRecord } from "../../../app/values/isRecord.ts";
import { useProfileStore } from "../../../model/people/profileStore.ts";
import type { AvatarFraming } from "./framing.ts";

const AVATAR_SOURCE_EVENT_TYPE = "com.wyndlark.avatar_source";

/** What an avatar was cut from, so that any device can frame it anew. */
export interface AvatarSource {
  /** The full photo. */
  original: string;
  framing: AvatarFraming;
  /** The picture that was cut. The record counts only while this is the profile's. */
  avatar: string;
}

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface AccountDataEvents {
    [AVATAR_SOURCE_EVENT_TYPE]: AvatarSource;
  }
}

export function readAvatarSource(client: MatrixClient): AvatarSource | undefined {
  const content: unknown = client.getAccountData(AVATAR_SOURCE_EVENT_TYPE)?.getContent();
  if (!isRecord(content) || !isRecord(content.framing)) return undefined;
  const { original, avatar } = content;
  const { cx, cy, zoom } = content.framing;
  if (typeof original !== "string" || typeof avatar !== "string") return undefined;
  if (typeof cx !== "number" || typeof cy !== "number" || typeof zoom !== "number") return undefined;
  return { original, avatar, framing: { cx, cy, zoom } };
}

/** Makes a picture the user's photo. `full`: the photo that it was cut from, as picked or as it lies on the server. */
export async function saveAvatar(
  client: MatrixClient,
  full: File | string,
  picture: Blob,
  framing: AvatarFraming,
): Promise<AvatarSource> {
  const upload = async (file: Blob, name: string) =>
    (await client.uploadContent(file, { name, type: file.type })).content_uri;
  const original = typeof full === "string" ? full : await upload(full, full.name);
  const avatar = await upload(picture, "avatar.jpg");
  await client.setAvatarUrl(avatar);
  useProfileStore.getState().update({ avatarUrl: avatar });
  const source = { original, framing, avatar };
  // The photo is set all the same; it just can't be framed anew later.
  client.setAccountData(AVATAR_SOURCE_EVENT_TYPE, source).catch(() => undefined);
  return source;
}

export async function removeAvatar(client: MatrixClient): Promise<void> {
  await client.setAvatarUrl("");
  useProfileStore.getState().update({ avatarUrl: undefined });
}
