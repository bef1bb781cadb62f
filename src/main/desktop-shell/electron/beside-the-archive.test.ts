/*
 * Checks against a real temporary folder that a path inside `app.asar` is redirected only if the
 * same file exists in `app.asar.unpacked`. The archive itself is not created, because the function
 * looks only for the file beside it.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { besideTheArchive } from './beside-the-archive';

test('a file next to the archive is read from there, and every other file from the archive', () => {
  const resources = mkdtempSync(join(tmpdir(), 'velmora-archive-'));
  onTestFinished(() => rmSync(resources, { recursive: true }));
  mkdirSync(join(resources, 'app.asar.unpacked'));
  writeFileSync(join(resources, 'app.asar.unpacked/decoder.js'), '');

  const decoder = join(resources, 'app.asar/decoder.js');
  expect(besideTheArchive(decoder)).toBe(join(resources, 'app.asar.unpacked/decoder.js'));
  const page = join(resources, 'app.asar/index.html');
  expect(besideTheArchive(page)).toBe(page);
});
