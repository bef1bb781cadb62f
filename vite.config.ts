import { fileURLToPath } from 'node:url';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

const PICTURES_WORKER = 'kept-pictures-worker';

/** The pages: what the main process serves under the program's own scheme. */
export default defineConfig({
  root: at('src/renderer'),
  base: '/',
  plugins: [react(), tailwindcss()],
  resolve: { tsconfigPaths: true },
  worker: { format: 'es' },
  optimizeDeps: { exclude: ['@powersync/web'] },
  build: {
    outDir: at('dist/pages'),
    emptyOutDir: true,
    assetsInlineLimit: 0,
    // The texts of everything that ships inside the pages travel beside them.
    license: { fileName: 'licenses.md' },
    chunkSizeWarningLimit: 1500,
    rolldownOptions: {
      input: {
        index: at('src/renderer/index.html'),
        'find-bar': at('src/renderer/find-bar.html'),
        [PICTURES_WORKER]: at('src/renderer/kept-pictures/kept-pictures-worker.ts'),
      },
      output: {
        // A service worker serves the folder that it lies in, and is known by its name from build to build.
        entryFileNames: ({ name }) => (name === PICTURES_WORKER ? '[name].js' : 'assets/[name]-[hash].js'),
      },
    },
  },
});
