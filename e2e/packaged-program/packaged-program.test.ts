import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { extractFile, listPackage } from '@electron/asar';
import { FuseState, FuseV1Options, getCurrentFuseWire } from '@electron/fuses';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { packageProgram } from '../../installer/package-program.mjs';
import { ROOT } from '../../scripts/run.mjs';
import { BUILD_NUMBER } from '../../src/shared/build-number';
import { writeMadeUpElectron } from './made-up-electron';

const SITE = 'https://velmora.test';

let folder: string;
let electronZips: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'velmora-package-'));
  electronZips = join(folder, 'electron');
  mkdirSync(electronZips);
  writeMadeUpElectron(electronZips);
});
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const packageFor = (system: string, signing = {}) =>
  packageProgram({
    system,
    site: SITE,
    builtIn: ROOT,
    outFolder: join(folder, 'out'),
    electronZips,
    signing,
  });

async function expectNoPlainNode(program: string) {
  expect(await getCurrentFuseWire(program)).toMatchObject({
    [FuseV1Options.RunAsNode]: FuseState.DISABLE,
    [FuseV1Options.EnableNodeOptionsEnvironmentVariable]: FuseState.DISABLE,
    [FuseV1Options.EnableNodeCliInspectArguments]: FuseState.DISABLE,
    [FuseV1Options.OnlyLoadAppFromAsar]: FuseState.ENABLE,
  });
}

test('Linux: the package contains only the built program, with its name, its version and every licence', async () => {
  const [made] = await packageFor('linux');
  await expectNoPlainNode(join(made!, 'Velmora'));

  const archive = join(made!, 'resources/app.asar');
  const files = listPackage(archive, { isPack: false });
  expect(files.filter((path) => !path.startsWith('/dist/pages/')).sort()).toEqual([
    '/dist',
    '/dist/main',
    '/dist/main/electron-main.cjs',
    '/dist/main/index.cjs',
    '/dist/main/recorder.cjs',
    '/dist/main/recording-bar.cjs',
    '/dist/main/search-worker.cjs',
    '/dist/pages',
    '/package.json',
  ]);
  expect(files).toContain('/dist/pages/index.html');
  const manifest = JSON.parse(extractFile(archive, 'package.json').toString()) as Record<string, string>;
  expect(manifest).toMatchObject({ productName: 'Velmora', main: 'dist/main/electron-main.cjs' });
  expect(manifest.version).toMatch(new RegExp(`\\.${BUILD_NUMBER}$`));

  // Anybody may replace the decoder, so it lies beside the archive.
  const decoder = files.find((path) => basename(path).startsWith('heic-to-'));
  expect(existsSync(join(`${archive}.unpacked`, decoder!))).toBe(true);

  const licences = readFileSync(join(made!, 'resources/licenses.md'), 'utf8');
  for (const text of [
    '## electron-updater - ',
    '## react - ',
    'Lucide Icons and Contributors',
    'Tailwind Labs',
    'GNU LESSER GENERAL PUBLIC LICENSE',
    'GNU GENERAL PUBLIC LICENSE\n',
  ]) {
    expect(licences).toContain(text);
  }
  const withoutText = [...licences.matchAll(/^## (\S+) - \d.*\n\s*(?=## |---)/gm)].map(([, name]) => name!);
  expect(withoutText.filter((name) => !licences.includes(`\n${name}, Copyright (c) `))).toEqual([]);
});

test('macOS: it tells why it asks for the microphone, and finds the updates of its site', async () => {
  const made = await packageFor('macos');
  expect(made.map((path) => basename(path))).toEqual(['Velmora-darwin-x64', 'Velmora-darwin-arm64']);
  for (const path of made) await expectNoPlainNode(join(path, 'Velmora.app'));

  const contents = join(made[0]!, 'Velmora.app/Contents');
  expect(readFileSync(join(contents, 'Info.plist'), 'utf8')).toMatch(
    /<key>NSMicrophoneUsageDescription<\/key>\s*<string>Velmora 用麥克風/,
  );
  expect(JSON.parse(readFileSync(join(contents, 'Resources/app-update.yml'), 'utf8'))).toMatchObject({
    url: `${SITE}/download/desktop/macos`,
  });
});

test('Windows: Velmora.exe is signed, and only accepts updates of its own signer', async () => {
  const command = `"${process.execPath}" -e "require('fs').appendFileSync(process.argv[1], 'signed')"`;
  const [made] = await packageFor('windows', { command, signer: 'Velmora Ltd.' });
  await expectNoPlainNode(join(made!, 'Velmora.exe'));
  expect(readFileSync(join(made!, 'Velmora.exe'), 'latin1')).toMatch(/signed$/);
  expect(JSON.parse(readFileSync(join(made!, 'resources/app-update.yml'), 'utf8'))).toMatchObject({
    url: `${SITE}/download/desktop/windows`,
    publisherName: ['Velmora Ltd.'],
  });
});
