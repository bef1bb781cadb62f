import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium, type BrowserContext, type Page } from 'playwright-core';
import { build } from 'vite';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.wasm': 'application/wasm',
};

export interface DatabaseWindowsOptions {
  chromium: string | undefined;
  /** The Content Security Policy of the pages and their workers. */
  policy: string;
}

export interface SignedIn {
  site: string;
  person: string;
  token: string;
}

/** One device with its storage. Closing all its windows ends the program on it, and keeps the storage. */
export interface Device {
  /** Opens a window. The test uses its database through the page's global `databasePage`. */
  open(signedIn: SignedIn): Promise<Page>;
  /** The errors that its pages reported. */
  errors: string[];
  close(): Promise<void>;
}

export interface DatabaseWindows {
  /** A device keeps its storage in memory, which is quicker than a person's disk, unless it is `onDisk`. */
  newDevice(options?: { onDisk?: boolean }): Promise<Device>;
  close(): Promise<void>;
}

/**
 * Opens real windows of an installed Chromium. Their page is built like the program, but contains only its local
 * database.
 */
export async function createDatabaseWindows(options: DatabaseWindowsOptions): Promise<DatabaseWindows> {
  const folder = await mkdtemp(join(tmpdir(), 'velmora-database-'));
  await buildPage(folder);
  const server = createServer((request, response) => {
    const path = new URL(request.url!, 'http://page').pathname;
    readFile(join(folder, path === '/' ? 'index.html' : path)).then(
      (bytes) =>
        response
          .writeHead(200, {
            'content-type': TYPES[extname(path)] ?? TYPES['.html'],
            'content-security-policy': options.policy,
          })
          .end(bytes),
      () => response.writeHead(404).end(),
    );
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const launch = { executablePath: options.chromium, headless: true };
  const browser = await chromium.launch(launch);
  const contexts: BrowserContext[] = [];

  return {
    async newDevice({ onDisk = false } = {}) {
      const context = onDisk
        ? await chromium.launchPersistentContext(await mkdtemp(join(folder, 'profile-')), launch)
        : await browser.newContext();
      contexts.push(context);
      const errors: string[] = [];
      context.on('weberror', (error) => errors.push(error.error().message));
      context.on('console', (message) => {
        if (message.type() === 'error') errors.push(message.text());
      });
      return {
        errors,
        async open({ site, person, token }) {
          const page = await context.newPage();
          await page.goto(`${address}/?${new URLSearchParams({ site, person, token })}`);
          return page;
        },
        close: () => context.close(),
      };
    },

    async close() {
      await Promise.all(contexts.map((context) => context.close()));
      await browser.close();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      await rm(folder, { recursive: true, force: true });
    },
  };
}

async function buildPage(outDir: string): Promise<void> {
  const root = await mkdtemp(join(tmpdir(), 'velmora-database-page-'));
  const script = fileURLToPath(new URL('./database-page.ts', import.meta.url));
  await writeFile(
    join(root, 'index.html'),
    `<!doctype html><meta charset="utf-8"><link rel="icon" href="data:,"><script type="module" src="/@fs${script}"></script>`,
  );
  await build({
    root,
    configFile: false,
    logLevel: 'error',
    resolve: { tsconfigPaths: true },
    worker: { format: 'es' },
    build: { outDir, emptyOutDir: true, assetsInlineLimit: 0, minify: false, target: 'es2024' },
  });
  await rm(root, { recursive: true, force: true });
}
