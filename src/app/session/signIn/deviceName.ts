import { IS_IOS, IS_NATIVE_APP } from "../../platform.ts";

/** The first word that the user agent holds decides: most browsers also name those they descend from. */
const BROWSERS: [string, string][] = [
  ["Firefox", "Firefox"],
  ["Edg", "Edge"],
  ["Chrome", "Chrome"],
  ["Safari", "Safari"],
];
const SYSTEMS: [RegExp, string][] = [
  [/Windows/, "Windows"],
  [/iPhone|iPad/, "iOS"],
  [/Mac/, "Mac"],
  [/^(?!.*Android).*Linux/, "Linux"],
  [/Android/, "Android"],
];

export function browserDeviceName(userAgent: string): string {
  const browser = BROWSERS.find(([word]) => userAgent.includes(word))?.[1] ?? "Web";
  const system = SYSTEMS.find(([pattern]) => pattern.test(userAgent))?.[1];
  return system ? `Wyndlark ${browser} (${system})` : `Wyndlark ${browser}`;
}

/** How the device shows in the account's list of devices. */
export function deviceDisplayName(): string {
  if (IS_NATIVE_APP) return IS_IOS ? "Wyndlark App (iOS)" : "Wyndlark App (Android)";
  return browserDeviceName(navigator.userAgent);
}
