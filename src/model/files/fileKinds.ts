/*
 * Sorts files into the kinds the app can show, limits how large a previewed one may be, and picks
 * the MIME type to send it with. Three lookup tables, by extension, whole name and MIME type, feed
 * detectFileKind(). The size limits take the kind as their input, and normalizeTextMimeType() asks
 * for it by name alone, so that the type under question can't influence the answer.
 */
import { bareType } from "../../app/media/cache/inertBlob.ts";

const PREVIEW_TEXT_LIMIT_BYTES = 5 * 1024 * 1024;
const PREVIEW_PDF_LIMIT_BYTES = 20 * 1024 * 1024;

/** How a file can be shown inside the app. */
export type FileKind = { kind: "markdown" | "html" | "pdf" | "text" } | { kind: "code"; language: string };

const code = (language: string): FileKind => ({ kind: "code", language });

/** A map, because senders choose the keys: an object would know "constructor". */
const table = (rows: [keys: string, kind: FileKind][]): ReadonlyMap<string, FileKind> =>
  new Map(rows.flatMap(([keys, kind]) => keys.split(" ").map((key) => [key, kind] as const)));

const KIND_BY_EXTENSION = table([
  ["md markdown mdx", { kind: "markdown" }],
  ["html htm", { kind: "html" }],
  ["pdf", { kind: "pdf" }],
  ["txt log csv tsv text out err", { kind: "text" }],
  ["ts tsx mts cts", code("typescript")],
  ["js jsx mjs cjs", code("javascript")],
  ["py", code("python")],
  ["json jsonl", code("json")],
  ["sh bash zsh env", code("bash")],
  ["diff patch", code("diff")],
  ["css", code("css")],
  ["xml svg", code("markup")],
  ["yaml yml", code("yaml")],
  ["toml", code("toml")],
  ["go", code("go")],
  ["rs", code("rust")],
  ["java", code("java")],
  ["kt", code("kotlin")],
  ["swift", code("swift")],
  ["c h", code("c")],
  ["cpp cc hpp", code("cpp")],
  ["rb", code("ruby")],
  ["sql", code("sql")],
  ["ini", code("ini")],
]);

/**
 * For names without an extension. Keys are lower case in all three tables, since names are lowered
 * before the lookup.
 */
const KIND_BY_WHOLE_NAME = table([["dockerfile makefile readme license changelog", { kind: "text" }]]);

const KIND_BY_MIME = table([
  ["text/markdown", { kind: "markdown" }],
  ["text/html", { kind: "html" }],
  ["application/pdf", { kind: "pdf" }],
  ["text/plain", { kind: "text" }],
  ["application/json", code("json")],
  ["application/javascript text/javascript", code("javascript")],
  ["application/x-sh", code("bash")],
  ["text/x-python", code("python")],
  ["application/x-yaml text/yaml", code("yaml")],
  ["text/css", code("css")],
  ["text/x-diff text/x-patch", code("diff")],
]);

/** The name decides before the type, which systems often guess wrong. */
export function detectFileKind(name: string, mimeType?: string): FileKind | null {
  const lowered = name.trim().toLowerCase();
  const dot = lowered.lastIndexOf(".");
  // A dot at the very start marks no extension: ".env" has its dot at 0, is looked up as a whole
  // name and isn't found, while "prod.env" gives "env" and so bash.
  const byName = dot > 0 ? KIND_BY_EXTENSION.get(lowered.slice(dot + 1)) : KIND_BY_WHOLE_NAME.get(lowered);
  return byName ?? KIND_BY_MIME.get(bareType(mimeType)) ?? null;
}

export function previewSizeLimit(kind: FileKind["kind"]): number {
  return kind === "pdf" ? PREVIEW_PDF_LIMIT_BYTES : PREVIEW_TEXT_LIMIT_BYTES;
}

/**
 * An unknown size counts as small enough, and so does a size exactly at the limit. Without a kind
 * the text limit of 5 MiB holds.
 */
export function isTooLargeToPreview(size: number | undefined, kind: FileKind["kind"] = "text"): boolean {
  return size !== undefined && size > previewSizeLimit(kind);
}

/** The type to send a file with. Systems take a TypeScript file for a video, and know no type for Markdown. */
export function normalizeTextMimeType(name: string, type: string): string {
  const kind = detectFileKind(name)?.kind;
  // A name that tells nothing leaves the type alone, as do HTML and PDF.
  if (!kind || kind === "html" || kind === "pdf") return type;
  const bare = bareType(type);
  // A type that already says text or code is kept whole, parameters included. For "main.ts" with
  // video/mp2t neither holds, so it goes out as text/plain.
  if (bare.startsWith("text/") || KIND_BY_MIME.get(bare)?.kind === "code") return type;
  return kind === "markdown" ? "text/markdown" : "text/plain";
}
