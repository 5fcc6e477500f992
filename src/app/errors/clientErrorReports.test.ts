// @vitest-environment-options {"url": "https://app.example/chats/!secret:example.org/files"}
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { redactForReport } from "./redactForReport.ts";
import { trimReportDetails } from "./trimReportDetails.ts";

describe("what a report must not tell", () => {
  // Each row holds a raw text and what may remain of it. IDs must be found percent-encoded too,
  // even twice: %2540 decodes to %40, and that to @. The last row has brackets and a dollar sign
  // but no secret, and must come through unchanged.
  test.each([
    ["Authorization: bearer  abc.DEF_1~+/=-, then", "Authorization: Bearer …, then"],
    ["token syt_YWxpY2U_abc-1 refused", "token syt_… refused"],
    ["/login?access_token=abc&next=1", "/login?access_token=…&next=1"],
    ['{"a":"recovery_key=EsTx 1234"}', '{"a":"recovery_key=… 1234"}'],
    ["@Alice.b=c:example.org:8448 left", "@user left"],
    ["in !abc:example.org", "in !room"],
    ["in !AbCdEfGhIjKlMnOpQrSt", "in !room"],
    ["event $AbCdEfGhIjKlMnOpQrStUv missing", "event $event missing"],
    ["at f (https://app.example/assets/index.js?v=1#x:10:2)", "at f (https://app.example/assets/index.js)"],
    ["GET https://hs.example/media/AbCdEfGhIjKlMnOpQrStUvWxYz/view", "GET https://hs.example/media/…/view"],
    [
      "GET https://hs.example/user/%40al%3Ahs.example/rooms/!a%3Ahs/x",
      "GET https://hs.example/user/@user/rooms/!room/x",
    ],
    ["/agents/%2540bot%253Ahs and %24AbCdEfGhIjKlMnOpQrStUv", "/agents/@user and $event"],
    ["Array(3) costs $5!", "Array(3) costs $5!"],
  ])("%s", (text, redacted) => expect(redactForReport(text)).toBe(redacted));
});

describe("details", () => {
  test("the longest text loses its beginning until all fits", () => {
    // The log has 1207 characters and the kind 300, so only the log has to give way to get below
    // 1000.
    const text = trimReportDetails({ online: true, log: `${"x".repeat(1200)}the end`, kind: "y".repeat(300) });
    expect(text.length).toBeLessThanOrEqual(1000);
    expect(JSON.parse(text)).toMatchObject({
      online: true,
      log: expect.stringMatching(/^…x+the end$/),
      kind: "y".repeat(300),
    });
  });

  test("a secret is taken out before the text is cut", () => {
    // Just too long: the cut goes through the word by which the secret is known.
    const text = trimReportDetails({ log: `Bearer ${"s".repeat(900)} ${"z".repeat(982)}` });
    // As JSON the raw text has 1900 characters. Cut first, it would lose "Bearer" and most of the
    // secret, and leave a few letters that nothing marks as secret any more. Redacted first, it
    // has 1001, so one character too many still forces a cut.
    expect(text).not.toContain("sss");
    expect(text).toContain("zzz");
  });
});

describe("sending", () => {
  const send = vi.fn(async () => new Response());
  const sent = () => send.mock.calls.map(([, init]: unknown[]) => JSON.parse((init as { body: string }).body));

  beforeEach(() => {
    // Each test imports the module anew, so that reports counted and a user set in one test don't
    // reach the next.
    vi.resetModules();
    vi.useFakeTimers();
    vi.stubGlobal("fetch", send);
    send.mockClear();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  test("the same failure goes out once in ten minutes, and thirty reports leave a page at most", async () => {
    const { reportClientError } = await import("./clientErrorReports.ts");
    reportClientError("send-failed", "No connection");
    reportClientError("send-failed", "No connection");
    // The same message under another kind is a failure of its own, hence two calls and not one.
    reportClientError("file-send-failed", "No connection");
    expect(send).toHaveBeenCalledTimes(2);
    vi.advanceTimersByTime(600_000);
    reportClientError("send-failed", "No connection");
    expect(send).toHaveBeenCalledTimes(3);
    // Three reports have gone out already, so 27 of these 40 still pass before the limit of 30.
    for (let count = 0; count < 40; count++) reportClientError("uncaught", `Failure ${count}`);
    expect(send).toHaveBeenCalledTimes(30);
  });

  test("names user and place by their shape only", async () => {
    const { reportClientError, setReportUser } = await import("./clientErrorReports.ts");
    reportClientError("uncaught", new TypeError("No room !abc:example.org"));
    setReportUser("@alice:example.org");
    reportClientError("uncaught", { code: 7 });
    const [first, second] = sent();
    // The path comes from the page address set for this test environment; the room ID in its
    // middle must be gone.
    expect(first).toMatchObject({ message: "TypeError: No room !room", where: "/chats/…/files", platform: "web" });
    expect(first).not.toHaveProperty("user");
    // A thrown value that is no Error is told as JSON, and the user as a short code instead of the
    // ID.
    expect(second).toMatchObject({ message: '{"code":7}', user: expect.stringMatching(/^[0-9a-z]{1,7}$/) });
  });

  test("an agent's page is told without its name", async () => {
    const { maskedReportPath } = await import("./clientErrorReports.ts");
    // Replaced after the import, so the path has to be read at the time of the call.
    vi.stubGlobal("location", { pathname: "/agents/harbour-bot/files" });
    expect(maskedReportPath()).toBe("/agents/…/files");
  });

  test("never fails itself", async () => {
    const { reportClientError } = await import("./clientErrorReports.ts");
    const circular: Record<string, unknown> = {};
    // JSON can't express an object that contains itself. As the error or as the details, it must
    // neither throw nor send anything.
    circular.self = circular;
    reportClientError("uncaught", circular);
    reportClientError("uncaught", "Fine", circular);
    expect(send).not.toHaveBeenCalled();
    // A failed request has to be swallowed as well: Vitest reports a rejection that nobody handles
    // as an error of the run.
    send.mockRejectedValueOnce(new TypeError("Offline"));
    reportClientError("uncaught", undefined);
    expect(sent()[0]).toMatchObject({ message: "undefined" });
  });
});
