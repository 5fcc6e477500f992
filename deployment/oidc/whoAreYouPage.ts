/**
 * Builds the page on which somebody types who they want to be. The form has no action, so it posts
 * to the address it was opened at, query included, and startProviders finds `redirect_uri` and
 * `state` there again. It reads the fields as "name" and "email", so renaming one here needs the
 * same change there.
 */
const NAMES = { google: "Google", apple: "Apple" };

/** The whole log-in of a stand-in provider. The form goes to the page's own address, which knows the way back. */
export function whoAreYouPage(provider: keyof typeof NAMES): string {
  // Comes from the table above and not from the request, so it goes into the HTML unescaped.
  const name = NAMES[provider];
  return `<!doctype html>
<html lang="en">
  <meta charset="utf-8" />
  <meta name="viewport" content="width=device-width" />
  <title>${name}, played by this machine</title>
  <style>
    body { font: 16px/1.5 system-ui, sans-serif; max-width: 22rem; margin: 15vh auto; padding: 0 1rem; }
    label, input, button { display: block; width: 100%; box-sizing: border-box; font: inherit; }
    input, button { margin: 0.25rem 0 1rem; padding: 0.6rem; }
  </style>
  <h1>Who are you?</h1>
  <p>This page plays ${name} for trying things out. It believes everything, and nothing leaves this machine.</p>
  <p>So anybody who uses this machine can get into an account made this way. For one of your own, choose a password.</p>
  <form method="post">
    <label>Name <input name="name" autocomplete="name" required autofocus /></label>
    <label>Email address <input name="email" type="email" autocomplete="email" required /></label>
    <button>Continue</button>
  </form>
</html>`;
}
