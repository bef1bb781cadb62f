import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { fileURLToPath } from 'node:url';
import { build, type Rolldown } from 'vite';
import { desktopContentSecurityPolicy } from '../../src/main/app-scheme/content-security-policy';

const TYPES: Record<string, string> = { html: 'text/html', js: 'text/javascript' };

/** Builds the page as the program's own pages are built, and serves it with their Content Security Policy. */
export async function servePage() {
  const { output } = (await build({
    configFile: false,
    logLevel: 'warn',
    root: fileURLToPath(new URL('.', import.meta.url)),
    resolve: { tsconfigPaths: true },
    build: { write: false, minify: false, assetsInlineLimit: 0, chunkSizeWarningLimit: 5000 },
  })) as Rolldown.RolldownOutput;
  const files = new Map(
    output.map((file) => [`/${file.fileName}`, file.type === 'chunk' ? file.code : file.source]),
  );
  const asked: string[] = [];

  const server = createServer((request, response) => {
    const path = request.url === '/' ? '/index.html' : (request.url ?? '');
    asked.push(path);
    const file = files.get(path);
    response.writeHead(file === undefined ? 404 : 200, {
      'content-type': TYPES[path.split('.').at(-1) ?? ''] ?? 'application/octet-stream',
      'content-security-policy': desktopContentSecurityPolicy('https://velmora.example'),
    });
    response.end(file);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));

  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    /** Every path that the page asked for. */
    asked,
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
}
