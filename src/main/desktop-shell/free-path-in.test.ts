/*
 * Runs freePathIn against a real temporary folder, because a path only counts as taken once its
 * empty file exists on the disk.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { freePathIn } from './free-path-in';

test('a download never replaces another file, and a name that is too long for the disk is shortened', () => {
  const folder = mkdtempSync(join(tmpdir(), 'downloads-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const placed = (name: string) => basename(freePathIn(folder, name));

  expect([placed('報價單.pdf'), placed('報價單.pdf')]).toEqual(['報價單.pdf', '報價單 (1).pdf']);
  const long = '十月'.repeat(60);
  expect([placed(`${long}.pdf`), placed(`${long}.pdf`)]).toEqual([
    `${long.slice(0, 78)}.pdf`,
    `${long.slice(0, 78)} (1).pdf`,
  ]);
  // The 120 characters after the dot exceed an ending's 20, so the whole name is cut: 3 + 78 = 81.
  expect(placed(`第1.${long}`)).toHaveLength(81);
});
