/** Anybody can post a link, and the homeserver fetches it: never from this machine or the networks around it. */
const PRIVATE_RANGES = [
  "0.0.0.0/8",
  "127.0.0.0/8",
  "10.0.0.0/8",
  "172.16.0.0/12",
  "192.168.0.0/16",
  "100.64.0.0/10",
  "169.254.0.0/16",
  "224.0.0.0/4",
  "::/128",
  "::1/128",
  "fc00::/7",
  "fec0::/10",
  "fe80::/10",
  "ff00::/8",
];

export const LINK_PREVIEW_SETTINGS = { url_preview_enabled: true, url_preview_ip_range_blacklist: PRIVATE_RANGES };

/** Behind a proxy Synapse can't tell where a request ends up, and ignores the barred ranges. */
export function withoutProxies(env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  return Object.fromEntries(Object.entries(env).filter(([name]) => !/_proxy$/i.test(name)));
}
