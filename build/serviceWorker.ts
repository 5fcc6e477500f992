import { build, type Plugin, type ResolvedConfig } from "vite";

const FILE_NAME = "service-worker.js";
const ENTRY = "src/service-worker/worker.ts";

/**
 * Builds the service worker as one script without imports: browsers without module workers run it too.
 * Its name never changes, since an installed worker is updated from the address it came from.
 */
export function serviceWorker(): Plugin {
  let config: ResolvedConfig;

  async function bundle(): Promise<string> {
    const result = await build({
      root: config.root,
      mode: config.mode,
      configFile: false,
      publicDir: false,
      logLevel: "warn",
      build: {
        write: false,
        target: config.build.target,
        rolldownOptions: { input: ENTRY, output: { format: "iife" } },
      },
    });
    const [bundled] = [result].flat();
    const script = bundled && "output" in bundled ? bundled.output[0] : undefined;
    if (!script) throw new Error("The service worker's build gave no script");
    return script.code;
  }

  return {
    name: "wyndlark-service-worker",
    configResolved(resolved) {
      config = resolved;
    },
    async generateBundle() {
      this.emitFile({ type: "asset", fileName: FILE_NAME, source: await bundle() });
    },
    configureServer(server) {
      server.middlewares.use(`/${FILE_NAME}`, (_request, response, next) => {
        bundle().then((script) => {
          response.setHeader("Content-Type", "text/javascript");
          response.setHeader("Cache-Control", "no-cache");
          response.end(script);
        }, next);
      });
    },
  };
}
