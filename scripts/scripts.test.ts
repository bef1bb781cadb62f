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

test.each([
  ['20.18.3', 'build', false],
  ['20.19.0', 'build', true],
  ['21.7.3', 'build', false],
  ['22.11.0', 'build', false],
  ['20.19.0', 'electron', false],
  ['22.12.0', 'electron', true],
  ['24.0.0', 'electron', true],
] as const)('Node.js %s is enough for the %s: %s', (version, need, isEnough) => {
  expect(nodeVersionProblem(need, version) === null).toBe(isEnough);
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

test('a signed program that would not check the signer of its updates is not packaged', () => {
  const { status, stderr } = spawnSync(process.execPath, [join(ROOT, 'scripts/package.mjs'), 'windows'], {
    env: { VELMORA_SITE: 'https://site.test', VELMORA_SIGN_COMMAND: 'sign' },
    encoding: 'utf8',
  });
  expect(status).toBe(1);
  expect(stderr).toContain('VELMORA_SIGNER');
});

test('a program for macOS is only packaged on a Mac, which has to sign it', () => {
  if (process.platform === 'darwin') return;
  const { status, stderr } = spawnSync(process.execPath, [join(ROOT, 'scripts/package.mjs'), 'macos'], {
    env: { VELMORA_SITE: 'https://site.test' },
    encoding: 'utf8',
  });
  expect(status).toBe(1);
  expect(stderr).toContain('on a Mac');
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
