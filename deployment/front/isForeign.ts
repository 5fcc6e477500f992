/** Where the phone's app keeps its page, on each system. */
const PHONE_APPS = ["capacitor://localhost", "https://localhost"];

/** Whether a browser sends a request for a page that isn't the app's. What is no browser names no origin. */
export function isForeign(origin: string | undefined, publicOrigin: string): boolean {
  if (!origin || PHONE_APPS.includes(origin)) return false;
  return origin.replace(/^http:\/\/(127\.0\.0\.1|\[::1\])(?=:|$)/, "http://localhost") !== publicOrigin;
}
