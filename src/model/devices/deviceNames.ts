import { translate } from "../../text/translate.ts";

type NamePattern = [pattern: RegExp, label: string];

const APP_LABEL = translate("settings.devices.wyndlarkApp");

/** The first that matches counts: most browsers also name those they descend from. */
const BROWSER_NAME_PATTERNS: NamePattern[] = [
  [/; wv\)|\bApp$/, APP_LABEL],
  // A web view on an iPhone: a browser there would end its name in "Safari".
  [/^(?!.*Safari\/)(?=.*(iPhone|iPad)).*AppleWebKit/, APP_LABEL],
  [/Edg\//, "Edge"],
  [/Firefox\//, "Firefox"],
  [/Chrome\/|Chromium\//, "Chrome"],
  [/Safari\//, "Safari"],
];
const PLATFORM_NAME_PATTERNS: NamePattern[] = [
  [/iPhone/, "iPhone"],
  [/iPad/, "iPad"],
  [/Android/, "Android"],
  [/\biOS\b/, "iPhone"],
  [/Mac OS X|Macintosh|macOS/, "Mac"],
  [/Windows/, "Windows"],
  [/Linux/, "Linux"],
];

interface NamedDevice {
  displayName: string;
  userAgent?: string;
}

function matchNamePattern(text: string, patterns: NamePattern[]): string | undefined {
  return patterns.find(([pattern]) => pattern.test(text))?.[1];
}

/** What a device is called everywhere: "Chrome on Mac", or the name that its owner gave it. */
export function formatDeviceName({ displayName, userAgent = "" }: NamedDevice): string {
  const [, nameBrowser, namePlatform] = /(\w+)\s*\(([^)]+)\)/.exec(displayName) ?? [];
  const browser =
    matchNamePattern(userAgent, BROWSER_NAME_PATTERNS) ??
    matchNamePattern(nameBrowser ?? displayName, BROWSER_NAME_PATTERNS);
  const platform =
    matchNamePattern(userAgent, PLATFORM_NAME_PATTERNS) ??
    matchNamePattern(namePlatform ?? displayName, PLATFORM_NAME_PATTERNS);
  if (browser && platform) return translate("settings.devices.nameOnPlatform", { browser, platform });
  if (nameBrowser && namePlatform) {
    return translate("settings.devices.nameOnPlatform", { browser: nameBrowser, platform: namePlatform });
  }
  return displayName || translate("settings.devices.unnamed");
}

export function deviceNameFromDisplayName(displayName: string): string {
  return formatDeviceName({ displayName });
}

export function deviceKindOf({ displayName, userAgent = "" }: NamedDevice): "phone" | "computer" {
  return /iPhone|Android|iOS|Mobile/i.test(`${userAgent} ${displayName}`) ? "phone" : "computer";
}
