import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** One CommonJS file each: `ENTRY=src/main/electron-main.ts vite build -c vite.main.config.ts`. */
const entry = process.env.ENTRY;
if (!entry) throw new Error('ENTRY names the file to build');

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
      output: { format: 'cjs', codeSplitting: false, entryFileNames: '[name].cjs' },
    },
  },
});
