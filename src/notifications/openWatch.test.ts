// @vitest-environment-options {"url": "https://app.example/chats"}
import { expect, test } from "vitest";
import { maskRequestPath } from "./openWatch.ts";

// Segments are decoded before they are judged, so `%21abc%3A…` is masked like `!abc:…`. `m17.1`
// and `example.org` stay, as a dot keeps them out of the pattern for long ids. A broken escape and
// an address without a host throw, which gives `?`.
test.each([
  ["https://hs.example/_matrix/client/v3/rooms/!abc:example.org/messages?from=t1", "rooms/…/messages"],
  [
    "https://hs.example/_matrix/client/v3/rooms/%21abc%3Aexample.org/send/m.room.message/m17.1",
    "rooms/…/send/m.room.message/m17.1",
  ],
  ["/_matrix/client/unstable/org.example/thing", "org.example/thing"],
  ["/_matrix/client/versions", "versions"],
  ["/_matrix/client/v1/media/download/example.org/AbCdEfGhIjKlMnOp", "media/download/example.org/…"],
  ["/_synapse/client/wyndlark/agents/v1/mine", "/_synapse/client/wyndlark/agents/v1/mine"],
  ["/_matrix/client/v3/rooms/%E0%A4%A/state", "?"],
  ["https://", "?"],
])("%s", (address, masked) => expect(maskRequestPath(address)).toBe(masked));
