import { readdirSync, readFileSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { createEditFile } from '../files/edit-file';
import { READ_FILE } from '../files/read-file';
import { temporaryFolder } from '../testing/temporary-folder';
import { ask, BOTH_PLACES, resultOf, testPlace, type Where } from '../testing/test-place';
import type { FolderPlace } from './folder-place';

/** A folder whose part `sub` can become a link to a folder outside, and a folder again. */
function open(where: Where, change: (place: FolderPlace, swap: () => void, swapBack: () => void) => object) {
  const outside = temporaryFolder({ file: 'secret' });
  const root = temporaryFolder({ 'sub/file': 'inside' });
  const [sub, kept] = [join(root, 'sub'), join(root, 'kept')];
  function swap() {
    renameSync(sub, kept);
    symlinkSync(outside, sub);
  }
  function swapBack() {
    rmSync(sub);
    renameSync(kept, sub);
  }
  const place = testPlace(root, where);
  return { outside, kept, place: { ...place, ...change(place, swap, swapBack) } };
}

describe.each(BOTH_PLACES)('a folder that becomes a link between the check and the work, %s', (where) => {
  it('leads no read out', async () => {
    const { place } = open(where, ({ resolveInside }, swap) => ({
      async resolveInside(...args: Parameters<typeof resolveInside>) {
        const resolved = await resolveInside(...args);
        swap();
        return resolved;
      },
    }));
    expect(await ask(READ_FILE, place, { path: 'sub/file' })).toMatchObject({ outcome: 'failed' });
  });

  it('leads no read out either when it is a folder again at the next look', async () => {
    let isSwapped = false;
    const { place } = open(where, ({ resolveInside, isOpenAt }, swap, swapBack) => ({
      async resolveInside(...args: Parameters<typeof resolveInside>) {
        const resolved = await resolveInside(...args);
        swap();
        isSwapped = true;
        return resolved;
      },
      isOpenAt(...args: Parameters<typeof isOpenAt>) {
        if (isSwapped) swapBack();
        isSwapped = false;
        return isOpenAt(...args);
      },
    }));
    expect(await resultOf(ask(READ_FILE, place, { path: 'sub/file' }))).toMatchObject({ lines: ['inside'] });
  });

  it('leads no edit out', async () => {
    const { place, outside, kept } = open(where, ({ replaceFile }, swap) => ({
      replaceFile(...args: Parameters<typeof replaceFile>) {
        swap();
        return replaceFile(...args);
      },
    }));
    const edit = { path: 'sub/file', old_text: 'inside', new_text: 'edited' };
    expect(await ask(createEditFile(), place, edit)).toMatchObject({ outcome: 'failed' });
    expect([readFileSync(join(outside, 'file'), 'utf8'), readdirSync(outside)]).toEqual(['secret', ['file']]);
    expect(readFileSync(join(kept, 'file'), 'utf8')).toBe('inside');
  });
});
