/*
 * Answers with one fixed HTML page. startFront picks it for both /terms and /privacy before it
 * looks at the method, so a POST there gets the page too.
 */
import type { ServerResponse } from "node:http";

const PAGE = `<!doctype html>
<html lang="en">
  <meta charset="utf-8" />
  <meta name="viewport" content="width=device-width" />
  <title>Wyndlark</title>
  <body style="max-width: 34rem; margin: 15vh auto; padding: 0 1.5rem; font: 1rem/1.6 system-ui">
    <h1>Your own server</h1>
    <p>This Wyndlark runs on your machine, and nobody else reads what is on it.</p>
    <p>Whoever runs one for others puts their terms of use and their privacy policy here.</p>
  </body>
</html>
`;

/** The app links to the terms and the privacy policy of its host. */
export function sendLegalPage(response: ServerResponse): void {
  // A string given to end() goes out as UTF-8, which the charset names.
  response.writeHead(200, { "Content-Type": "text/html; charset=utf-8" }).end(PAGE);
}
