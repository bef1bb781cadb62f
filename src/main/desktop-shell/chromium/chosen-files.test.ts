import { execFileSync } from 'node:child_process';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createChosenFiles } from './chosen-files';
import { isRoot, NOBODY } from './profile-folder';

test('the browser can read whatever file the person can, and no folder counts as one', async () => {
  // Only its owner may enter this folder.
  const folder = await mkdtemp(join(tmpdir(), 'velmora-own-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const path = join(folder, '報價.txt');
  await writeFile(path, '三張桌子', { mode: 0o600 });
  const files = createChosenFiles();

  const given = await files.openToBrowser(path);
  const asBrowser = isRoot() ? { uid: NOBODY, gid: NOBODY } : {};
  const read = () => execFileSync('cat', [given], { cwd: '/', stdio: 'pipe', ...asBrowser }).toString();
  expect(read()).toBe('三張桌子');

  await mkdir(join(folder, '圖片'));
  for (const name of ['沒有.txt', '圖片'])
    await expect(files.openToBrowser(join(folder, name))).rejects.toThrow();
  await files.end();
  if (isRoot()) expect(read).toThrow();
});
