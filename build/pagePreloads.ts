import type { Plugin } from "vite";

/**
 * Has the page fetch the scripts of some modules along with its own, without running them. So they are at hand at the
 * first click, also when the line has gone since or a release has taken them off the server.
 */
export function pagePreloads(modules: string[]): Plugin {
  return {
    name: "wyndlark-page-preloads",
    apply: "build",
    transformIndexHtml: {
      order: "post",
      handler(page, { bundle }) {
        const chunks = Object.values(bundle ?? {}).filter((file) => file.type === "chunk");
        const files = new Set<string>();
        for (const module of modules) {
          const chunk = chunks.find(({ moduleIds }) => moduleIds.some((id) => id.endsWith(module)));
          if (!chunk) throw new Error(`The build holds no ${module} to preload.`);
          if (page.includes(chunk.fileName)) this.warn(`${module} runs at every start: something imports it directly.`);
          files.add(chunk.fileName);
        }
        for (const file of files) {
          for (const needed of chunks.find(({ fileName }) => fileName === file)?.imports ?? []) files.add(needed);
        }
        return [...files]
          .filter((file) => !page.includes(file))
          .map((file) => ({
            tag: "link",
            injectTo: "head",
            attrs: { rel: "modulepreload", href: `/${file}`, crossorigin: true, fetchpriority: "low" },
          }));
      },
    },
  };
}
