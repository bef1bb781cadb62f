import type { Plugin } from 'vite';

/** Has a page fetch a chunk beside its own script, so that the chunk is there when the script asks for it. */
export function preloadChunk({ page, chunk }: { page: string; chunk: string }): Plugin {
  return {
    name: 'preload-chunk',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(html, { path, bundle }) {
        if (path !== page) return [];
        const chunks = Object.values(bundle!).filter((file) => file.type === 'chunk');
        const { fileName, imports, viteMetadata } = chunks.find(({ name }) => name === chunk)!;
        return [fileName, ...imports, ...viteMetadata!.importedCss]
          .filter((file) => !html.includes(file))
          .map((file) => ({
            tag: 'link',
            attrs: {
              rel: file.endsWith('.css') ? 'stylesheet' : 'modulepreload',
              crossorigin: true,
              href: `/${file}`,
            },
            injectTo: 'head',
          }));
      },
    },
  };
}
