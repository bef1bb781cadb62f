import { fileURLToPath } from 'node:url';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

/** Serves the example pages to developers who change a control. It is not part of the program. */
export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  cacheDir: fileURLToPath(new URL('../../../../node_modules/.vite-examples', import.meta.url)),
  plugins: [react(), tailwindcss()],
  resolve: { tsconfigPaths: true },
  server: { open: true },
});
