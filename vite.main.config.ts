import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** What runs outside the pages, one CommonJS file each: scripts/build.mjs hands its source and its name. */
const { ENTRY: entry, NAME: name } = process.env;
if (!entry || !name) throw new Error('ENTRY and NAME tell what to build');

export default defineConfig({
  resolve: { tsconfigPaths: true },
  ssr: { noExternal: true, external: ['electron'] },
  build: {
    ssr: at(entry),
    outDir: at('dist/main'),
    emptyOutDir: false,
    minify: false,
    target: 'node20',
    rolldownOptions: {
      output: { format: 'cjs', codeSplitting: false, entryFileNames: `${name}.cjs` },
    },
  },
});
