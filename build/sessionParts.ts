import type { HtmlTagDescriptor, Plugin, Rolldown } from "vite";

/** The encryption module's file as the build names it, with a hash of its content. */
const CRYPTO_FILE = /matrix_sdk_crypto_wasm_bg.*\.wasm$/;

interface SessionModules {
  /** What a session starts with. */
  first: string[];
  /** What it may need at the first click. */
  later: string[];
}

/**
 * Gives the page the links by which it fetches what a session needs, without running it: the scripts of some modules, and
 * the encryption module from the very address that the SDK asks for. So they are at hand in time, also when the line has
 * gone since or a release has taken them off the server. They lie in a template, and do nothing until the page takes them
 * out: at its first moment where somebody is signed in, and otherwise once the page to sign in on stands.
 */
export function sessionParts({ first, later }: SessionModules): Plugin {
  return {
    name: "wyndlark-session-parts",
    apply: "build",
    transformIndexHtml: {
      order: "post",
      handler(page, { bundle = {} }) {
        const files = Object.values(bundle);
        const crypto = files.find(({ fileName }) => CRYPTO_FILE.test(fileName));
        if (!crypto) throw new Error("The build holds no encryption module to fetch.");
        const chunks = files.filter((file) => file.type === "chunk");
        const chunkOf = (module: string) => {
          const chunk = chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith(module)));
          if (!chunk) throw new Error(`The build holds no ${module} to fetch.`);
          if (page.includes(chunk.fileName))
            throw new Error(`${module} would run at every start: something that main.tsx needs imports it directly.`);
          return chunk.fileName;
        };
        const firstScripts = withImports(first.map(chunkOf), chunks);
        const scripts = withImports([...firstScripts, ...later.map(chunkOf)], chunks);

        const links = [
          { rel: "preload", href: `/${crypto.fileName}`, as: "fetch", type: "application/wasm", crossorigin: true },
          ...scripts
            .filter((file) => !page.includes(file))
            .map((file) => ({
              rel: "modulepreload",
              href: `/${file}`,
              crossorigin: true,
              fetchpriority: firstScripts.includes(file) ? "auto" : "low",
            })),
        ];
        const children = links.map((attrs): HtmlTagDescriptor => ({ tag: "link", attrs }));
        return [{ tag: "template", injectTo: "head", attrs: { id: "session-parts" }, children }];
      },
    },
  };
}

/** The files, and all that they import. */
function withImports(files: string[], chunks: Rolldown.OutputChunk[]): string[] {
  const all = new Set(files);
  for (const file of all)
    chunks.find(({ fileName }) => fileName === file)?.imports.forEach((needed) => all.add(needed));
  return [...all];
}
