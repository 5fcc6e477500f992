let underWay = 0;

/**
 * Loads a script that the app can do without. A script that fails to load otherwise makes the page load anew, which
 * would take what the user is doing with it; here the failure goes to the caller.
 */
export async function loadOptional<Module>(load: () => Promise<Module>): Promise<Module> {
  underWay += 1;
  // Read by the page's own script, whose listener comes before any of the app's.
  document.documentElement.toggleAttribute("data-loading-optional", true);
  try {
    return await load();
  } finally {
    underWay -= 1;
    document.documentElement.toggleAttribute("data-loading-optional", underWay > 0);
  }
}
