/*
 * Answers a real client's requests from a stub fetch, to tell a homeserver without the record from
 * a 404 that isn't the homeserver's own. The first lets the change start from empty content, the
 * second must fail before any write.
 */
import { createClient, EventType } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { changeAccountData } from "./changeAccountData.ts";

test.each([
  [
    "writes the first record where the homeserver has none",
    Response.json({ errcode: "M_NOT_FOUND" }, { status: 404 }),
    ["@bo:x"],
  ],
  [
    "writes nothing where something before the homeserver finds no page",
    new Response("default backend - 404", { status: 404 }),
    undefined,
  ],
])("a change %s", async (_what, answer, blocked) => {
  let written: string | undefined;
  const fetchFn: typeof fetch = async (_address, request) => {
    if (request?.method !== "PUT") return answer;
    written = String(request.body);
    return Response.json({});
  };
  const client = createClient({ baseUrl: "https://x", userId: "@me:x", fetchFn });
  const change = changeAccountData(client, EventType.IgnoredUserList, (content) => ({
    ignored_users: { ...content.ignored_users, "@bo:x": {} },
  }));
  await (blocked ? change : expect(change).rejects.toThrow("404"));
  expect(written && Object.keys(JSON.parse(written).ignored_users)).toEqual(blocked);
});
