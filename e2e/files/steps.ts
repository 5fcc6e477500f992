/*
 * Gives the file journeys their common steps on a page: a peer's file is sent and opened, the
 * settings are opened at their files, and a share is posted as a real form that navigates.
 */
import type { Page } from "@playwright/test";
import type { Peer } from "../harness/peer.ts";
import { post } from "../media/madeFiles.ts";

/**
 * Without exact, a name that begins another file's name would match both buttons.
 */
export const viewButton = (page: Page, name: string) => page.getByRole("button", { name: `Open ${name}`, exact: true });

/** Gives a step in which somebody sends a file and the page's user opens it. */
export function sendingAndViewing(page: Page, sender: Peer, roomId: string) {
  return async (name: string, content: string | Buffer, info = {}) => {
    const file = { name, mimeType: "application/octet-stream", buffer: Buffer.from(content) };
    const sent = await post(sender, roomId, "m.file", file, info);
    await viewButton(page, name).click();
    // The region bears the file's name, so this also waits out a viewer that still shows the file
    // before.
    await page.getByRole("region", { name }).waitFor();
    return sent;
  };
}

export async function openFilesTab(page: Page): Promise<void> {
  await page.getByTestId("button-toggle-settings").click();
  await page
    .getByRole("dialog")
    .getByRole("button", { name: /^Files/ })
    .click();
}

/** As a share from another app, or a form of any web site, arrives. */
export async function postShare(page: Page, text: string, files: Record<string, string> = {}): Promise<void> {
  // A form sent before a worker controls the page would pass the worker by.
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  // Listening starts before the submit, which navigates at once, and ends when the new address is
  // committed.
  const arrived = page.waitForURL(/shared=1/, { waitUntil: "commit" });
  await page.evaluate(
    (share) => {
      const form = document.body.appendChild(document.createElement("form"));
      Object.assign(form, { method: "post", action: "/share-target", enctype: "multipart/form-data" });
      // Script can't put files into an input by path, but it can assign the list that a
      // DataTransfer holds.
      const picked = new DataTransfer();
      for (const [name, inside] of Object.entries(share.files)) picked.items.add(new File([inside], name));
      form.append(
        Object.assign(document.createElement("input"), { name: "text", value: share.text }),
        Object.assign(document.createElement("input"), { name: "files", type: "file", files: picked.files }),
      );
      form.submit();
    },
    { text, files },
  );
  await arrived;
}
