import { join } from 'node:path';
import { playwright } from '@vitest/browser-playwright';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vitest/config';
import { clipboardCommands } from './packages/test-kit/src/clipboard-commands.ts';
import { motionCommands } from './packages/test-kit/src/motion-commands.ts';
import { mouseCommands } from './packages/test-kit/src/mouse-commands.ts';
import { siteCommands } from './packages/test-kit/src/site/site-commands.ts';
import { pageChromiumPath } from './scripts/chromium-path.mjs';
import { LongestFirst } from './scripts/longest-first.ts';

const folders = '{packages/*/src,src,practice-site/src,scripts}';
/** For a busy machine: only a test that fails ever waits this long. */
const PATIENCE_MS = 30_000;
/** Neither the site's zone (Taipei) nor UTC, so that a time that is read in the wrong zone shows in a test. */
const TIME_ZONE = 'America/New_York';
/**
 * The first name turns off WebAssembly's trap handler. With it, a page can only hold 125 databases in memory, and every
 * test opens one. Chromium only reads the last switch of this kind, which replaces Playwright's own, so the other names
 * repeat those of Playwright.
 */
const DISABLED_FEATURES = [
  'WebAssemblyTrapHandler',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
];
/** These start whole browsers of their own. */
const withBrowsers = [
  'e2e/**/*.test.ts',
  'src/main/desktop-shell/desktop-shell.test.ts',
  'src/main/built-in-browser/**/*.chrome.test.ts',
  'packages/sync/src/web/local-database*.test.ts',
];

/**
 * Keeps Vite from adding a source map to each module that it sends. That is most of what a page has to load, and Vitest
 * finds the line of a failure with the maps that Vite keeps.
 */
const withoutSourceMaps: Plugin = {
  name: 'without-source-maps',
  configureServer({ environments: { client } }) {
    const transform = client.transformRequest.bind(client);
    client.transformRequest = async (...given) => {
      const result = await transform(...given);
      return result && { ...result, map: { mappings: '' } };
    };
  },
};

/**
 * There are three projects: rules are tested in Node, whatever needs a page in Chromium, and the built program end to
 * end. The test files of a project share their processes. Vitest runs the projects one after the other. `npm test`
 * starts each by itself, and lets some of them overlap to use all cores.
 */
export default defineConfig({
  resolve: { tsconfigPaths: true },
  test: {
    isolate: false,
    sequence: { sequencer: LongestFirst },
    env: { TZ: TIME_ZONE },
    expect: { poll: { timeout: PATIENCE_MS } },
    testTimeout: 4 * PATIENCE_MS,
    hookTimeout: 4 * PATIENCE_MS,
    // By itself, Vitest gives up the whole run if a page takes a minute to open. It reads this only here, not in a project.
    browser: { connectTimeout: 10 * PATIENCE_MS },
    // When a test has failed, its browser closes, and that ends what the test was still waiting for. Its next try may pass.
    onUnhandledError: ({ message }) => !String(message).includes('context or browser has been closed'),
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          environment: 'node',
          setupFiles: ['packages/test-kit/src/node-set-up.ts'],
          include: [`${folders}/**/*.test.ts`],
          exclude: ['**/*.browser.test.ts', ...withBrowsers],
        },
      },
      {
        extends: true,
        plugins: [react(), tailwindcss(), withoutSourceMaps],
        resolve: {
          alias: [
            {
              find: /^@journeyapps\/wa-sqlite\/dist\/wa-sqlite\.mjs$/,
              replacement: join(import.meta.dirname, 'packages/test-kit/src/sqlite-compiled-once.ts'),
            },
          ],
        },
        worker: { format: 'es' },
        optimizeDeps: {
          exclude: ['@powersync/web'],
          // Looking for libraries in every test would take longer than bundling them. One that is missing here is served
          // as it is, module by module, and fails if it is no ES module.
          noDiscovery: true,
          include: [
            'vitest-browser-react',
            'react',
            'react-dom',
            'react-dom/client',
            'react/jsx-runtime',
            'react/jsx-dev-runtime',
            'react-router',
            'react-router/dom',
            '@tanstack/react-query',
            'zustand',
            'zustand/shallow',
            'zustand/vanilla',
            'zustand/react/shallow',
            'zustand/vanilla/shallow',
            'radix-ui',
            'radix-ui/internal',
            'clsx',
            'tailwind-merge',
            '@internationalized/date',
            'dayjs',
            'dayjs/locale/zh-tw',
            'dayjs/plugin/relativeTime',
            '@powersync/common',
            '@powersync/kysely-driver',
            'kysely',
            'minidenticons',
            'pusher-js',
            'browser-image-compression',
            'heic-to/csp',
            'axe-core',
            '@codemirror/state',
            '@codemirror/view',
            '@codemirror/commands',
            '@codemirror/language',
            '@codemirror/autocomplete',
            '@codemirror/search',
            '@codemirror/lang-javascript',
            '@codemirror/lang-json',
            '@lezer/highlight',
            '@lezer/javascript',
            '@lezer/json',
            'valibot',
            'marked',
            '@floating-ui/dom',
            'yjs',
            'y-protocols/awareness',
            '@tiptap/y-tiptap',
            'konva',
            '@xyflow/react',
            '@dagrejs/dagre',
            '@tiptap/core',
            '@tiptap/starter-kit',
            '@tiptap/extensions',
            '@tiptap/extension-drag-handle',
            '@tiptap/extension-node-range',
            '@tiptap/extension-collaboration',
            '@tiptap/extension-table',
            '@tiptap/extension-list',
            '@tiptap/extension-image',
            '@tiptap/pm/state',
            '@tiptap/pm/view',
            '@tiptap/pm/model',
            '@tiptap/pm/transform',
            '@tiptap/pm/tables',
          ],
        },
        test: {
          name: 'chromium',
          // A test that needs its second try is named as unsteady by `npm test`: that is a fault to mend.
          retry: 1,
          sequence: { groupOrder: 1 },
          // `npm test` runs this project in two processes, with this many pages each. Every page loads all modules
          // again, so more pages would only slow each other down.
          maxWorkers: 4,
          include: [`${folders}/**/*.test.tsx`, `${folders}/**/*.browser.test.ts`],
          setupFiles: ['packages/test-kit/src/page-set-up.ts'],
          browser: {
            enabled: true,
            headless: true,
            commands: { ...siteCommands, ...mouseCommands, ...motionCommands, ...clipboardCommands },
            screenshotFailures: false,
            provider: playwright({
              actionTimeout: PATIENCE_MS,
              launchOptions: {
                executablePath: pageChromiumPath(),
                args: [
                  `--disable-features=${DISABLED_FEATURES.join()}`,
                  // Without windows, Chromium would fit letters to whole pixels, so that a text changes as it moves.
                  '--font-render-hinting=none',
                  // Compiling and collecting garbage on more threads only takes them from the other pages.
                  '--js-flags=--liftoff-only,--single-threaded',
                  // A process of its own for the network would take a fortieth more processor time.
                  '--enable-features=NetworkServiceInProcess2,CDPScreenshotNewSurface,SkipListAccountsWithoutGaiaCookies',
                ],
              },
              // A test of what happens while something moves takes `withMotion`.
              contextOptions: { locale: 'zh-TW', timezoneId: TIME_ZONE, reducedMotion: 'reduce' },
            }),
            locators: { testIdAttribute: 'data-test' },
            instances: [{ browser: 'chromium', viewport: { width: 1280, height: 800 } }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'e2e',
          environment: 'node',
          include: withBrowsers,
          sequence: { groupOrder: 2 },
          // They mostly wait for their programs, so more of them than cores would hardly slow each other down.
          maxWorkers: 7,
          // As in Chromium, `npm test` names a test that needs its second try as unsteady.
          retry: 1,
          expect: { poll: { timeout: 4 * PATIENCE_MS } },
          testTimeout: 10 * PATIENCE_MS,
          hookTimeout: 10 * PATIENCE_MS,
        },
      },
    ],
  },
});
