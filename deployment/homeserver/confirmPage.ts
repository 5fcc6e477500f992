/** The name that Synapse looks for. */
export const CONFIRM_PAGE_FILE = "sso_redirect_confirm.html";

/**
 * Asks before somebody who came from a provider goes on to an address that isn't the app's. Any page can have made that up,
 * as a "javascript:" one too: it would run here, with all that the app keeps at this origin.
 */
export const CONFIRM_PAGE = `<!doctype html>
<html lang="en">
  <meta charset="utf-8" />
  <meta name="viewport" content="width=device-width" />
  <meta http-equiv="Content-Security-Policy" content="script-src 'none'" />
  <title>Let somebody into your account?</title>
  <style>
    body { font: 16px/1.5 system-ui, sans-serif; max-width: 26rem; margin: 15vh auto; padding: 0 1rem; }
    p { overflow-wrap: anywhere; }
  </style>
  <h1>Let somebody into your account?</h1>
  <p>You are signed in as {{ user_id }}. If you go on, <strong>{{ display_url }}</strong> can read and write as you.</p>
  <p>Close this page if you don't know that address.</p>
  <p><a href="{{ redirect_url }}">Continue</a></p>
</html>
`;
