/*
 * Checks where back leads from a path, and in which order open panels close.
 */
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { backGoesToChats } from "./backButton.ts";
import { closeTopOverlay } from "./closeStack.ts";
import { useCloseOnBack } from "./useCloseOnBack.ts";

// The last two rows differ only in the history: with nothing to go back to, even a subpage leads
// to the chats.
test.each([
  ["/contacts", true, true],
  ["/settings", true, true],
  ["/chats/!room:example.org", true, true],
  ["/chats/!room:example.org/files", true, false],
  ["/settings/devices", true, false],
  ["/settings/devices", false, true],
])("%s with history: %s", (path, canGoBack, expected) => expect(backGoesToChats(path, canGoBack)).toBe(expected));

// React runs a child's effects before its parent's, so the order of effects alone would leave
// "settings" on top of "page".
test("panels close from the top, also when they opened in one go", async () => {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const closed: string[] = [];
  function Panel({ name, children }: { name: string; children?: React.ReactNode }) {
    useCloseOnBack(true, () => closed.push(name));
    return children;
  }
  const root = createRoot(document.createElement("div"));
  const draw = (view: React.ReactNode) => act(async () => root.render(view));

  await draw(
    <Panel name="settings">
      <Panel key="page" name="page" />
    </Panel>,
  );
  expect(closeTopOverlay()).toBe(true);
  // Closing only calls the panel's callback here; drawing without the page is what takes it off
  // the stack.
  await draw(<Panel name="settings" />);
  closeTopOverlay();
  expect(closed).toEqual(["page", "settings"]);
  await draw(null);
  expect(closeTopOverlay()).toBe(false);
});
