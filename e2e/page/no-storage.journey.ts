/*
 * Makes the mere reading of localStorage or sessionStorage throw before any script of the page
 * runs, and expects the sign-in page all the same.
 */
import { expect, test } from "../harness/journey.ts";

test("a browser that forbids all storage still gets a page", async ({ page }) => {
  await page.addInitScript(() => {
    for (const store of ["localStorage", "sessionStorage"]) {
      Object.defineProperty(window, store, {
        get() {
          throw new DOMException("Access is denied for this document.", "SecurityError");
        },
      });
    }
  });
  await page.goto("/");
  await expect(page.getByRole("heading", { name: "Sign in" })).toBeVisible();
});
