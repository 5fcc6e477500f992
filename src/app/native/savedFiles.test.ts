/*
 * Saves a blob whose type has a comma of its own: the mocked plugin must get only what follows the
 * data URL's last comma.
 */
import { expect, test, vi } from "vitest";
import { Downloads } from "./plugins.ts";
import { saveBlobToDevice } from "./savedFiles.ts";

vi.mock("./plugins.ts", () => ({ Downloads: { save: vi.fn() } }));

test("a file whose type holds a comma reaches the phone as it is", async () => {
  await saveBlobToDevice(new Blob(["ferry"], { type: "video/webm;codecs=vp8,opus" }), "clip.webm");
  expect(Downloads.save).toHaveBeenCalledWith(expect.objectContaining({ data: btoa("ferry") }));
});
