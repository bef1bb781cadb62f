import { spawnSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { withFigures } from '../bench/kit/speed-page';
import { signFile } from '../installer/windows/sign-file.mjs';
import { nodeVersionProblem } from './node-version.mjs';
import { oneAtATime } from './one-at-a-time.mjs';
import { npmCommand, ROOT } from './run.mjs';
import { sandboxProblem } from './sandbox-problem.mjs';
import { settingProblem } from './setting-problem.mjs';

test.each([
  ['20.18.3', false],
  ['20.19.0', true],
  ['21.7.3', false],
  ['22.11.0', false],
  ['22.12.0', true],
  ['24.0.0', true],
] as const)('Node.js %s is enough: %s', (version, isEnough) => {
  expect(nodeVersionProblem(version) === null).toBe(isEnough);
});

test('npm is run by its own script and not through the Windows shell, wherever that script is known', () => {
  const script = 'C:\\Program Files\\nodejs\\node_modules\\npm\\bin\\npm-cli.js';
  expect(npmCommand({ npm_execpath: script })).toEqual([process.execPath, script]);
  expect(npmCommand({ npm_execpath: '/opt/yarn/bin/yarn.js' })).toEqual(['npm']);
  expect(npmCommand({})).toEqual(['npm']);
});

test('two installs started together run one after the other, and the lock of a killed one expires', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'velmora-lock-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const lock = join(folder, 'lock');
  const steps: string[] = [];
  const install = (name: string) =>
    oneAtATime(
      lock,
      async () => {
        steps.push(`${name} begins`);
        // This is longer than the lock of a killed process lasts.
        await wait(150);
        steps.push(`${name} ends`);
      },
      { beatMs: 10 },
    );
  mkdirSync(lock);
  await Promise.all([install('a'), install('b')]);
  const order = steps[0]!.startsWith('a') ? ['a', 'b'] : ['b', 'a'];
  expect(steps).toEqual(order.flatMap((name) => [`${name} begins`, `${name} ends`]));
  expect(existsSync(lock)).toBe(false);
});

test.each([
  ['windows', { VELMORA_SIGN_COMMAND: 'sign' }, 'VELMORA_SIGNER'],
  ['windows', { PATH: '/nowhere' }, 'apt install nsis'],
  ...(process.platform === 'darwin' ? [] : [['macos', {}, 'on a Mac'] as const]),
] as const)('packaging for %s with %o is refused before anything is built', (system, settings, reason) => {
  const { status, stdout, stderr } = spawnSync(
    process.execPath,
    [join(ROOT, 'scripts/package.mjs'), system],
    { env: { VELMORA_SITE: 'https://site.test', ...settings }, encoding: 'utf8' },
  );
  expect(status).toBe(1);
  expect(stdout).toBe('');
  expect(stderr).toContain(reason);
});

test.each([
  [{}, null],
  [{ VELMORA_SITE: 'http://127.0.0.1:8787', VELMORA_CHROMIUM: process.execPath }, null],
  [{ VELMORA_SITE: 'your.site' }, 'VELMORA_SITE'],
  [{ VELMORA_SITE: 'your.site:443' }, 'VELMORA_SITE'],
  [{ VELMORA_GITHUB: 'localhost:80' }, 'VELMORA_GITHUB'],
  [{ VELMORA_CHROMIUM: '/nowhere/chromium' }, 'VELMORA_CHROMIUM'],
  [{ VELMORA_ELECTRON_ZIPS: '/nowhere' }, 'VELMORA_ELECTRON_ZIPS'],
])('the settings %o: the first that cannot be used is %s', (settings, name) => {
  expect(settingProblem(settings)?.split(' ')[0] ?? null).toBe(name);
});

test('where Linux forbids programs a sandbox of their own, a person is told how Electron gets one', () => {
  const folder = mkdtempSync(join(tmpdir(), 'velmora-electron-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const ubuntu = (path: string) => (path.includes('apparmor') ? '1' : undefined);
  expect(sandboxProblem(folder, ubuntu)).toContain(`sudo chmod 4755 "${folder}/chrome-sandbox"`);
  expect(sandboxProblem(folder, () => undefined)).toBe(null);
});

test('a signing that fails is reported as a failure, and its message does not contain the password', () => {
  expect(() => signFile('/made/Velmora.exe', 'exit 1; secret')).toThrow(
    /^Velmora\.exe could not be signed\.$/,
  );
});

test('a bench renews its own section of the speed page, and the others keep theirs', () => {
  const opening = { name: 'opening, 10 rows', value: 20, unit: 'ms' } as const;
  const slow = { name: 'opening, 400 rows', value: 50, unit: 'ms', against: opening, most: 2 } as const;
  let page = withFigures('# Speed\n\nWords.\n\n', 'start', [opening], 'Monday.');
  page = withFigures(page, 'chat', [opening], 'Monday.');
  page = withFigures(page, 'chat', [opening, slow], 'Tuesday.');
  expect(page.match(/^(#.*|.*day\.|.*400 rows.*)$/gm)).toEqual([
    '# Speed',
    '## chat',
    'Tuesday.',
    '| opening, 400 rows | 50 ms | 2.50 × opening, 10 rows | 2 **exceeded** |',
    '## start',
    'Monday.',
  ]);
});
