import { fileURLToPath } from 'node:url';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { loadStages } from './scripts/load-stages.ts';
import { preloadChunk } from './scripts/preload-chunk.ts';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/**
 * Lets the browser draw a page only after its script has run. The script sets the theme, so a dark page would otherwise
 * be white for a moment. The attribute is added to the built page, because Vite drops it from the source's script tag.
 */
const paintAfterTheScript: Plugin = {
  name: 'paint-after-the-script',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: (html) => html.replace('<script type="module"', '<script type="module" blocking="render"'),
  },
};

/**
 * React Router makes `Link`, `Form` and others by calls at the top of its module. The build cannot tell that these calls
 * do nothing else, and would keep what nobody uses. The library's warnings are meant for developers, so they are left out
 * too.
 */
const dropUnusedRouterParts: Plugin = {
  name: 'drop-unused-router-parts',
  apply: 'build',
  transform: {
    filter: { id: /\/node_modules\/react-router\/dist\// },
    handler: (code) =>
      code
        .replace(/^\w+\.displayName = .*$/gm, '')
        .replace(/(?<== )(?=React\d*\.(?:createContext|forwardRef|memo)\()/g, '/* @__PURE__ */ ')
        .replace('ENABLE_DEV_WARNINGS = true', 'ENABLE_DEV_WARNINGS = false')
        .replace(/^(?=function warn(?:ing)?(?:Once)?\()/gm, '/* @__NO_SIDE_EFFECTS__ */ '),
  },
};

const smallInputs = {
  'find-bar': at('src/renderer/find-bar.html'),
  recorder: at('src/renderer/recorder.html'),
  'recording-bar': at('src/renderer/recording-bar.html'),
};

/** The pages: what the main process serves under the program's own scheme. */
export default defineConfig({
  root: at('src/renderer'),
  base: '/',
  plugins: [
    react(),
    tailwindcss(),
    paintAfterTheScript,
    dropUnusedRouterParts,
    preloadChunk({ page: '/index.html', chunk: 'stage-workspace' }),
    preloadChunk({ page: '/index.html', chunk: 'stage-first-app' }),
  ],
  resolve: { tsconfigPaths: true },
  worker: {
    format: 'es',
    rolldownOptions: {
      output: {
        // A service worker is only responsible for the folder in which its file lies, so the file must be at the top.
        // Its name is the same in all builds, so that the browser recognises a newer version of the same worker.
        entryFileNames: ({ name }) =>
          name === 'kept-pictures-worker' ? '[name].js' : 'assets/[name]-[hash].js',
      },
    },
  },
  optimizeDeps: {
    exclude: ['@powersync/web'],
    // Only the database's worker imports these. Vite does not look into workers, so it would find them seconds after the
    // page has opened, and then reload it with whatever the person has typed by then.
    include: [
      '@journeyapps/wa-sqlite/dist/wa-sqlite-jspi.mjs',
      '@journeyapps/wa-sqlite/src/examples/IDBBatchAtomicVFS.js',
    ],
  },
  build: {
    outDir: at('dist/pages'),
    emptyOutDir: true,
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    // Writes a file next to the pages with the licences of all libraries that they contain.
    license: { fileName: 'licenses.md' },
    chunkSizeWarningLimit: 1500,
    rolldownOptions: {
      input: { index: at('src/renderer/index.html'), ...smallInputs },
      output: {
        codeSplitting: {
          groups: [
            // Most of the code that the small pages share. In a file of its own, it is compiled beside the rest.
            { name: 'react-dom', test: /\/node_modules\/react-dom\//, includeDependenciesRecursively: false },
            loadStages({
              shared: { name: 'stage-shared', modules: Object.values(smallInputs) },
              inOrder: [
                { name: 'stage-start', modules: [at('src/renderer/main/start-the-program.tsx')] },
                { name: 'stage-workspace', modules: [at('src/renderer/boot/signed-in-handlers.tsx')] },
                {
                  name: 'stage-first-app',
                  modules: [
                    at('packages/app-ai-agent/src/ai-agent-app.tsx'),
                    at('packages/shell/src/services/query-cache.tsx'),
                    at('packages/shell/src/frame/late-part/page-input-support.ts'),
                  ],
                  without: /\/node_modules\/kysely\//,
                },
              ],
            }),
          ],
        },
      },
    },
  },
});
