import { Refusal } from "../refusal.ts";

/** What is absent stays as it is; an empty about text or picture is taken away. */
export interface Profile {
  name?: string;
  about?: string;
  avatarUrl?: string;
}

const LONGEST_NAME = 80;
const LONGEST_ABOUT = 500;

export function readProfile({ name, about, avatar_url }: Record<string, unknown>): Profile {
  return {
    name: name === undefined ? undefined : readName(name),
    about: about === undefined ? undefined : readText(about, "A description", LONGEST_ABOUT),
    avatarUrl: avatar_url === undefined ? undefined : readPicture(avatar_url),
  };
}

export function readName(value: unknown = ""): string {
  const name = readText(value, "A name", LONGEST_NAME)
    .replaceAll(/\s*\p{Cc}[\s\p{Cc}]*/gu, " ")
    .trim();
  if (!name) throw invalid("Give the agent a name.");
  return name;
}

function readText(value: unknown, what: string, longest: number): string {
  if (typeof value !== "string") throw invalid(`${what} must be text.`);
  if ([...value.trim()].length > longest) throw invalid(`${what} can have up to ${longest} characters.`);
  // Half an emoji can't be stored; the way through a buffer replaces it.
  return Buffer.from(value.trim()).toString();
}

function readPicture(value: unknown): string {
  if (typeof value === "string" && /^(mxc:\/\/[\w.:[\]-]{1,255}\/[\w-]{1,255})?$/.test(value)) return value;
  throw invalid("That picture wasn't uploaded to a Matrix server.");
}

const invalid = (text: string) => new Refusal(400, "M_INVALID_PARAM", text);
