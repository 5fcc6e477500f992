/*
 * Turns the test browser into an older one by its user agent and by removing newer features before
 * the app starts. The page must still get as far as naming the system's version and asking for an
 * update.
 */
import { expect, test } from "../harness/journey.ts";

const IOS_15 =
  "Mozilla/5.0 (iPhone; CPU iPhone OS 15_6 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/15.6 Mobile/15E148 Safari/604.1";

/** Runs in the page: takes away what came with Safari 16 and later. The scripts must get as far as the page that says so. */
function forgetLaterFeatures(): void {
  // Each entry is an owner followed by names on it. Typed arrays share a prototype without a
  // global name, so it's reached through Uint8Array.
  const later: [owner: object, ...names: string[]][] = [
    [Array.prototype, "toSorted", "toReversed", "toSpliced", "with"],
    [Object.getPrototypeOf(Uint8Array.prototype), "toSorted", "toReversed", "with"],
    [Array, "fromAsync"],
    [Object, "groupBy"],
    [Map, "groupBy"],
    [Promise, "withResolvers", "try"],
    [URL, "canParse", "parse"],
    [AbortSignal, "timeout", "any"],
    [Set.prototype, "union", "difference", "intersection", "isSubsetOf"],
    [window, "Iterator", "OffscreenCanvas", "CompressionStream", "requestIdleCallback", "navigation", "scheduler"],
    [Document.prototype, "adoptedStyleSheets", "startViewTransition"],
    [Navigator.prototype, "userAgentData"],
  ];
  // Reflect.deleteProperty gives false where a property can't be removed; `delete` would throw in
  // strict code.
  for (const [owner, ...names] of later) for (const name of names) Reflect.deleteProperty(owner, name);

  // Covers patterns that are built at run time. Literals in the scripts never pass through this
  // constructor.
  window.RegExp = new Proxy(RegExp, {
    construct(create, [pattern, flags]) {
      const source = pattern instanceof RegExp ? pattern.source : String(pattern);
      // Refuses (?<= and (?<! but lets a named group such as (?<year> through. Flags that are left
      // out become "undefined", which has no v in it.
      if (/\(\?<[=!]/.test(source) || String(flags).includes("v")) throw new SyntaxError(`No such pattern: ${source}`);
      return new create(pattern, flags);
    },
    // A call without `new` takes the same way, so it's checked too.
    apply: (_create, _self, args) => Reflect.construct(window.RegExp, args),
  });
}

test("an iPhone that is too old for the app is told how to update", async ({ newBrowser }) => {
  const page = await (await newBrowser({ userAgent: IOS_15, viewport: { width: 390, height: 844 } })).newPage();
  // The function is sent to the page as text, so it can't use anything declared outside itself.
  await page.addInitScript(forgetLaterFeatures);
  await page.goto("/chats");
  await expect(page.getByTestId("update-webkit-page")).toContainText("This iPhone has iOS 15.6.");
});
