import type { Plugin } from "vite";

/** The encryption module's file as the build names it, with a hash of its content. */
const CRYPTO_FILE = /matrix_sdk_crypto_wasm_bg.*\.wasm$/;

/** Lets the page fetch the encryption module from its first moment on, from the very address that the SDK asks for. */
export function cryptoPreload(): Plugin {
  return {
    name: "wyndlark-crypto-preload",
    apply: "build",
    transformIndexHtml: {
      order: "post",
      handler(_page, { bundle }) {
        const file = Object.keys(bundle ?? {}).find((name) => CRYPTO_FILE.test(name));
        if (!file) {
          this.warn("The build holds no encryption module to preload.");
          return [];
        }
        const attrs = {
          rel: "preload",
          href: `/${file}`,
          as: "fetch",
          type: "application/wasm",
          crossorigin: "anonymous",
        };
        return [{ tag: "link", injectTo: "head", attrs }];
      },
    },
  };
}
