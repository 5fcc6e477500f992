/** Encryption needs what Safari has since this version. */
const MIN_WEBKIT_VERSION = { major: 16, minor: 4 };

export interface OutdatedWebKit {
  /** "ios": the phone's own engine, whichever browser runs on it. */
  kind: "ios" | "safari";
  version: string;
}

const IOS_VERSION = /(?:iPhone|iPad|iPod).* OS (\d+)_(\d+)/;
const OTHER_BROWSERS = /Chrome|Chromium|CriOS|FxiOS|Firefox|Edg|OPR/;
const SAFARI_VERSION = /Version\/(\d+)\.(\d+)(?:\.\d+)? .*Safari\//;

function isBelowMinWebKit(major: number, minor: number): boolean {
  return major < MIN_WEBKIT_VERSION.major || (major === MIN_WEBKIT_VERSION.major && minor < MIN_WEBKIT_VERSION.minor);
}

/** Tells an engine that is too old for the app from its user agent. */
export function detectOutdatedWebKit(userAgent: string): OutdatedWebKit | undefined {
  const ios = IOS_VERSION.exec(userAgent);
  if (ios) return outdated("ios", ios);
  if (OTHER_BROWSERS.test(userAgent) || !userAgent.includes("Macintosh")) return undefined;
  const safari = SAFARI_VERSION.exec(userAgent);
  return safari ? outdated("safari", safari) : undefined;
}

function outdated(kind: OutdatedWebKit["kind"], [, major, minor]: RegExpExecArray): OutdatedWebKit | undefined {
  return isBelowMinWebKit(Number(major), Number(minor)) ? { kind, version: `${major}.${minor}` } : undefined;
}
