/*
 * Saves a blob with a link that is never attached to the page, so its click can't bubble to the
 * window's listener.
 */
import { expect, test, vi } from "vitest";
import { saveFile } from "./saveFile.ts";

test("a file that is saved later doesn't count as a press in the page", async () => {
  const save = vi.spyOn(HTMLAnchorElement.prototype, "click");
  const press = vi.fn();
  window.addEventListener("click", press);
  await saveFile(new Blob(["a"]), "a.txt");
  expect(save).toHaveBeenCalledOnce();
  expect(press).not.toHaveBeenCalled();
});
