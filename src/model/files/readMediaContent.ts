import { type EncryptedFile, encryptionRecord } from "../../app/media/attachmentCrypto.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { fileTitle } from "./shownFileName.ts";

/** Beyond these no file and no recording exists. */
const MAX_SIZE = 2 ** 40;
const MAX_DURATION_MS = 100 * 60 * 60 * 1000;
const MAX_SIDE_PX = 1_000_000;

export const MAX_WAVEFORM_LEVEL = 1024;

interface MediaLocation {
  /** A media URI, "pending:" and a transaction ID while it is on its way from here, or empty. */
  url: string;
  encryptedFile?: EncryptedFile;
}

export interface MediaInfo {
  mimetype?: string;
  size?: number;
  w?: number;
  h?: number;
  /** In milliseconds. */
  duration?: number;
  /** The sender's own small picture of the file. */
  thumbnail?: MediaLocation & { mimetype?: string };
}

export interface MediaContent extends MediaLocation {
  /** The file's name, or what stands for one. */
  body: string;
  info: MediaInfo;
  waveform?: number[];
  /** It was spoken for this chat: no file that anybody keeps under a name. */
  isVoice?: boolean;
}

const fieldsOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});
const textOf = (value: unknown): string => (typeof value === "string" ? value : "");
const amountOf = (value: unknown, max: number): number | undefined =>
  typeof value === "number" && value >= 0 && value <= max ? value : undefined;

/** The fields of a picture, video, audio or file message. Anybody may write anything there: what doesn't fit is absent. */
export function readMediaContent(content: Readonly<Record<string, unknown>>): MediaContent {
  const info = fieldsOf(content.info);
  const thumbnail = readLocation(info.thumbnail_url, info.thumbnail_file);
  return {
    ...readLocation(content.url, content.file),
    body: fileTitle(textOf(content.filename) || textOf(content.body)),
    info: {
      mimetype: textOf(info.mimetype) || undefined,
      size: amountOf(info.size, MAX_SIZE),
      w: amountOf(info.w, MAX_SIDE_PX),
      h: amountOf(info.h, MAX_SIDE_PX),
      duration: amountOf(info.duration, MAX_DURATION_MS),
      thumbnail: thumbnail.url
        ? { ...thumbnail, mimetype: textOf(fieldsOf(info.thumbnail_info).mimetype) || undefined }
        : undefined,
    },
    waveform:
      readLevels(fieldsOf(content["org.matrix.msc1767.audio"]).waveform) ??
      readLevels(content["org.matrix.msc3246.waveform"]),
    isVoice: "org.matrix.msc3245.voice" in content,
  };
}

/** An encrypted file without its key stays an encrypted file: it fails to open, and no ciphertext passes for it. */
function readLocation(plainUrl: unknown, file: unknown): MediaLocation {
  const { url, v, key, iv, hashes } = fieldsOf(file);
  if (typeof url !== "string" || !url) return { url: textOf(plainUrl) };
  const record = encryptionRecord(textOf(v), textOf(fieldsOf(key).k), textOf(iv), textOf(fieldsOf(hashes).sha256));
  return { url, encryptedFile: { ...record, url } };
}

function readLevels(value: unknown): number[] | undefined {
  if (!Array.isArray(value)) return undefined;
  const levels = value.filter((level): level is number => Number.isFinite(level));
  return levels.map((level) => Math.min(MAX_WAVEFORM_LEVEL, Math.max(0, level)));
}

/** The message's file has no place on the server yet. */
export const isOnItsWay = (url: string): boolean => url.startsWith("pending:") || url === "uploading...";

/** What each of the four bodies gets. */
export interface MediaBodyProps {
  media: MediaContent;
  /** Finds the file on this device for the first seconds after it was sent from here. */
  eventId: string;
}
