import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";
import { pdfLicences } from "./build/pdfLicences.ts";
import { serviceWorker } from "./build/serviceWorker.ts";
import { sessionParts } from "./build/sessionParts.ts";
import { sourceRevision } from "./build/sourceRevision.ts";

/** Nothing that a page to sign in on needs. */
const SESSION_PARTS = {
  first: ["src/shell/routes/SignedInRoutes.tsx", "matrix-js-sdk/lib/client.js"],
  // Too large to run before the chats are listed, too central to wait for the network.
  later: ["src/security/SecureSessionSetupScreen.tsx", "src/chat/page/ChatWithSidePane.tsx"],
};

export default defineConfig({
  plugins: [react(), tailwindcss(), serviceWorker(), sessionParts(SESSION_PARTS), pdfLicences()],
  define: { "import.meta.env.VITE_SOURCE_REVISION": JSON.stringify(sourceRevision()) },
  optimizeDeps: {
    // The crypto package finds its WebAssembly file beside its own module.
    exclude: ["@matrix-org/matrix-sdk-crypto-wasm"],
    // What only a worker imports is found too late otherwise, and the page loads anew in the middle of a sign-in.
    include: ["matrix-js-sdk/lib/indexeddb-worker.js"],
    entries: ["*.html", "src/app/markup/code/highlightWorker.ts", "src/media/viewer/text/markdownWorker.ts"],
  },
  // Safari before 16.4 can't run the app, but must understand its script to show the page that says so.
  build: {
    target: ["safari15", "chrome111", "firefox115"],
    cssTarget: ["safari16.4", "chrome111", "firefox115"],
    chunkSizeWarningLimit: 4000,
    // Browsers read several scripts at once, and after a release those that stayed the same are still at hand.
    rolldownOptions: {
      output: {
        // Many web hosts don't know ".mjs" for a script, and browsers run nothing else as a worker.
        assetFileNames: ({ names }) =>
          `assets/[name]-[hash]${names.some((name) => name.endsWith(".mjs")) ? ".js" : "[extname]"}`,
        codeSplitting: {
          groups: [
            // Each in one piece, and so in the order of its imports, whatever the later scripts share with it.
            { name: "react", test: /node_modules.(react|scheduler|i18next)/, tags: ["$initial"] },
            { name: "app", tags: ["$initial"] },
            { name: "sdk", test: /node_modules.matrix-(?!.*rust-crypto)/ },
            { name: "views", test: /node_modules.(react|@radix-ui|@floating-ui)/ },
            { name: "session", test: /src.shell.(routes.SignedInRoutes|sessionSteps|restoreSession)/ },
            { name: "setup", test: /src.security.SecureSessionSetupScreen/ },
            { name: "chat", test: /src.chat.page.ChatWithSidePane/ },
          ],
        },
      },
    },
  },
  // The room store needs one constant of the library's events, and would bring the whole client along for it.
  // The highlighter's languages, though, enter themselves by being loaded.
  worker: { rolldownOptions: { treeshake: { moduleSideEffects: (id) => /prismjs|quietHighlighter/.test(id) } } },
  test: {
    include: ["src/**/*.test.{ts,tsx}", "deployment/**/*.test.ts"],
    environment: "happy-dom",
    setupFiles: ["src/text/setup.ts"],
    silent: "passed-only",
  },
});
