/*
 * Checks that a path cannot lead outside the picked folder when a part of it becomes a link
 * between its check and its use. `open` lets a test wrap methods of a place, so the swap happens
 * at an exact step instead of depending on timing. The wrappers then call the original methods, so
 * the real checks decide. Only the git test swaps by hand, as it calls `gitCommand` directly.
 */
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { createRunCommand } from '../commands/run-command';
import { createEditFile } from '../files/edit-file';
import { LIST_FILES } from '../files/list-files';
import { READ_FILE } from '../files/read-file';
import { createGit } from '../git/create-git';
import { followProgram } from '../programs/follow-program';
import { createTestHost } from '../testing/test-host';
import { temporaryFolder } from '../testing/temporary-folder';
import { ask, BOTH_PLACES, resultOf, testPlace, type Where } from '../testing/test-place';
import type { FolderPlace } from './folder-place';

/** Creates a folder in which `sub` can be replaced with a link to a folder outside, and back. */
function open(where: Where, change: (place: FolderPlace, swap: () => void, swapBack: () => void) => object) {
  // Both folders have an entry called `file`, so the same relative path works after the swap and
  // only the content tells which one was reached.
  const outside = temporaryFolder({ file: 'secret' });
  const root = temporaryFolder({ 'sub/file': 'inside' });
  const [sub, kept] = [join(root, 'sub'), join(root, 'kept')];
  function swap() {
    // The folder is moved and not deleted, so that it can come back and a test can still read it
    // at `kept`.
    renameSync(sub, kept);
    symlinkSync(outside, sub);
  }
  function swapBack() {
    // This removes only the link, not the folder it leads to. It has to come first, because the
    // rename needs the name to be free.
    rmSync(sub);
    renameSync(kept, sub);
  }
  const place = testPlace(root, where);
  // `change` receives the place without the wrappers, so a wrapper that calls the original method
  // does not call itself.
  return { outside, kept, place: { ...place, ...change(place, swap, swapBack) } };
}

describe.each(BOTH_PLACES)('a folder that is replaced with a link after it was checked, %s', (where) => {
  // The path passes the check as a real folder, and whatever opens it afterwards meets the link.
  const swappedOnceResolved = () =>
    open(where, ({ resolveInside }, swap) => ({
      async resolveInside(...args: Parameters<typeof resolveInside>) {
        const resolved = await resolveInside(...args);
        swap();
        return resolved;
      },
    }));

  it('cannot be used to read a file outside', async () => {
    const { place } = swappedOnceResolved();
    expect(await ask(READ_FILE, place, { path: 'sub/file' })).toMatchObject({ outcome: 'failed' });
  });

  it('cannot be used to list a folder outside', async () => {
    const start = open(where, ({ walk }, swap) => ({
      walk(...args: Parameters<typeof walk>) {
        swap();
        return walk(...args);
      },
    }));
    const list = { path: 'sub', recursive: true, most_entries: 9 };
    expect(await ask(LIST_FILES, start.place, list)).toMatchObject({ outcome: 'failed' });
  });

  it('cannot be used to run a command outside', async () => {
    const { place, outside } = open(where, ({ commands }, swap) => ({
      commands: {
        ...commands,
        shellCommand(...args: Parameters<typeof commands.shellCommand>) {
          swap();
          return commands.shellCommand(...args);
        },
      },
    }));
    const host = createTestHost();
    const command = { command: 'touch started', folder: 'sub', seconds: 9, most_output_characters: 99 };
    const answer = await ask(createRunCommand(host), place, command);
    // An answer without a result passes too, since the command may fail before it starts. The file
    // check below is what proves that nothing ran in the outside folder.
    expect(answer?.result).not.toMatchObject({ exit_code: 0 });
    expect(existsSync(join(outside, 'started'))).toBe(false);
  });

  it('cannot be used to run git outside', async () => {
    const { place, outside } = open(where, () => ({}));
    const sub = join(place.root, 'sub');
    rmSync(sub, { recursive: true });
    symlinkSync(outside, sub);
    const host = createTestHost();
    const started = place.commands.gitCommand(['init'], sub, {}, { asGroup: false });
    await followProgram(host, started, { stdout: () => {}, stderr: () => {} }).ended;
    // `git init` would have added a `.git` entry here.
    expect(readdirSync(outside)).toEqual(['file']);
  });

  it('cannot be used to read a file outside, even if it is a folder again at the next check', async () => {
    let isSwapped = false;
    // In `fileInside`, the first try opens the outside file through the link. The wrapper then
    // puts the folder back just before the check, so the path looks right again while the open
    // file is still the wrong one. Only comparing the two reveals this.
    const { place } = open(where, ({ resolveInside, isOpenAt }, swap, swapBack) => ({
      async resolveInside(...args: Parameters<typeof resolveInside>) {
        const resolved = await resolveInside(...args);
        swap();
        isSwapped = true;
        return resolved;
      },
      isOpenAt(...args: Parameters<typeof isOpenAt>) {
        if (isSwapped) swapBack();
        // Without this reset, a second check would swap back again and fail, because `kept` no
        // longer exists.
        isSwapped = false;
        return isOpenAt(...args);
      },
    }));
    // The mismatch leads to another try, which opens the inside file, so the read succeeds.
    expect(await resultOf(ask(READ_FILE, place, { path: 'sub/file' }))).toMatchObject({ lines: ['inside'] });
  });

  it('cannot be used to edit a file outside', async () => {
    const { place, outside, kept } = open(where, ({ replaceFile }, swap) => ({
      replaceFile(...args: Parameters<typeof replaceFile>) {
        swap();
        return replaceFile(...args);
      },
    }));
    const edit = { path: 'sub/file', old_text: 'inside', new_text: 'edited' };
    expect(await ask(createEditFile(createGit({ host: createTestHost() })), place, edit)).toMatchObject({
      outcome: 'failed',
    });
    // The listing also shows that no temporary file was left outside.
    expect([readFileSync(join(outside, 'file'), 'utf8'), readdirSync(outside)]).toEqual(['secret', ['file']]);
    expect(readFileSync(join(kept, 'file'), 'utf8')).toBe('inside');
  });
});
