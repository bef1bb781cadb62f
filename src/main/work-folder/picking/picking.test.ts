/*
 * Checks how folders are picked, stored and created, against real temporary folders and a JSON
 * file on disk. Apart from the table of folder names at the end, the tests start with `open`,
 * which builds the parts around one `picked.json` and one home folder. They then compare what a
 * call returns with what the file or the home holds afterwards. A pick goes from the stubbed
 * dialog's answer through the real path into the stored list, while the Environment tests create
 * folders below `Velmora` in the home.
 */
import { readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { quietWarnings } from '../testing/quiet-warnings';
import { type Files, temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { createTestHost } from '../testing/test-host';
import { DISTRIBUTION, testWslProgram } from '../testing/test-wsl';
import { toShare } from '../wsl/share-paths';
import { wslRunnerOf } from '../wsl/wsl-runner';
import { createEnvironmentFolders } from './environment-folders';
import { folderNameOf } from './folder-name-of';
import { createFolderPicking, PICK_IT_AS_WSL } from './folder-picking';
import { createPickedFolders } from './picked-folders';

/**
 * `stored` is unknown because tests also put broken entries in it. The list lies in a folder of
 * its own, so `home` holds nothing but what the test or the code under test put there, and its
 * entries can be compared exactly.
 */
function open({ stored = [] as unknown, inHome = {} as Files } = {}) {
  const data = temporaryFolder({ 'picked.json': JSON.stringify(stored) });
  const filePath = join(data, 'picked.json');
  const home = temporaryFolder(inHome);
  const exec = { host: createTestHost(), program: testWslProgram(home) };
  const parts = {
    pickedFolders: createPickedFolders({ filePath }),
    wslRunner: (name: string) => wslRunnerOf(exec, name),
  };
  // Null stands for a dialog that was closed. Each call creates a new picking, but all of them
  // share `pickedFolders`, so picks add up in one list.
  const pick = (chosen: string | null, place = {}) =>
    createFolderPicking({ ...parts, showOpenDialog: async () => chosen }).pick(null, place);
  // Reads the file afresh each time, so a change that exists only in memory makes the test fail.
  const onDisk = (): unknown => JSON.parse(readFileSync(filePath, 'utf8'));
  return { ...parts, ...createEnvironmentFolders({ ...parts, home }), pick, data, home, onDisk };
}

describe('the picked folders', () => {
  it("reads older versions' entries, drops broken ones, and keeps the people of a folder that is picked again", async () => {
    const { pickedFolders, onDisk } = open({
      stored: [
        '/old',
        { path: '/a', people: ['lin', 7] },
        { path: '/x', wslDistribution: null },
        { people: [] },
        null,
      ],
    });
    // The three calls start without waiting for each other. If each wrote back its own copy of the
    // old list, the last one would wipe out the others.
    await Promise.all(
      [{ path: '/a' }, { path: '/a', wslDistribution: 'U' }, { path: '/b' }].map(pickedFolders.remember),
    );
    // A plain text becomes an entry with `people: null`, and the 7 is dropped from the people of
    // `/a`. Picking `/a` again neither moves it nor clears "lin", while the same path with
    // distribution U is a separate entry.
    expect(onDisk()).toEqual([
      { path: '/old', people: null },
      { path: '/a', people: ['lin'] },
      { path: '/a', wslDistribution: 'U', people: null },
      { path: '/b', people: null },
    ]);
  });

  it('keeps a folder until its last person forgets it', async () => {
    const { pickedFolders, onDisk } = open({ stored: [{ path: '/a', people: ['lin', 'wu'] }, '/unclaimed'] });
    const forget = (path: string, person: string) => pickedFolders.forget({ path }, person);
    // True would mean that the folder is gone from the list. Here "wu" still holds `/a` after the
    // first call, the second changes nothing, and `/b` was never stored.
    expect([await forget('/a', 'lin'), await forget('/a', 'lin'), await forget('/b', 'wu')]).toEqual([
      false,
      false,
      false,
    ]);
    // An entry that nobody has claimed goes as soon as anyone forgets it.
    expect([await forget('/a', 'wu'), await forget('/unclaimed', 'wu'), onDisk()]).toEqual([true, true, []]);
  });

  it("updates the list to one person's folders, but never adds a folder that way", async () => {
    const { pickedFolders, onDisk } = open({
      stored: [
        '/new',
        '/unclaimed',
        ...[['lin'], ['lin', 'wu'], ['wu']].map((people) => ({ path: people.join(), people })),
      ],
    });
    // The result names the folders that nobody holds any more. "lin" was alone on the first, so it
    // is removed and returned. The shared one only loses "lin" and stays for "wu", so it is not
    // returned.
    expect(await pickedFolders.keepHeld([{ path: '/new' }, { path: '/etc' }], 'lin')).toEqual([
      { path: 'lin' },
    ]);
    // `/new` was unclaimed and named in the call, so "lin" now holds it. `/etc` was not in the
    // list and stays out, and `/unclaimed` was not named and keeps its null.
    expect(onDisk()).toEqual([
      { path: '/new', people: ['lin'] },
      { path: '/unclaimed', people: null },
      { path: 'lin,wu', people: ['wu'] },
      { path: 'wu', people: ['wu'] },
    ]);
  });

  it('does not trust a folder if its pick could not be saved', async () => {
    const { pickedFolders, data } = open();
    // A folder that is not empty takes the name `picked.json.writing`, which makes the save fail.
    writeFiles(data, { 'picked.json.writing/in the way': '' });
    await expect(pickedFolders.remember({ path: '/a' })).rejects.toThrow();
    expect(await pickedFolders.includes({ path: '/a' })).toBe(false);
  });
});

describe('picking', () => {
  const inHome = { '專案/': '', link: { linkTo: '專案' } };
  const inWsl = { wslDistribution: DISTRIBUTION };

  it('remembers the real path, on this computer and in a distribution', async () => {
    const { pick, home, onDisk } = open({ inHome });
    const path = join(home, '專案');
    expect(await pick(join(home, 'link'))).toEqual({ path, name: '專案' });
    // Windows accepts both host names of the share and ignores case, so the dialog may return
    // another spelling. The stored entry must still have the distribution's name as it was asked
    // for.
    const shared = toShare('ubuntu', join(home, 'link')).replace('wsl.localhost', 'WSL$');
    expect(await pick(shared, inWsl)).toEqual({ path, name: '專案', ...inWsl });
    expect(onDisk()).toEqual([
      { path, people: null },
      { path, ...inWsl, people: null },
    ]);
  });

  it('remembers nothing if the dialog was closed, or the folder is of another place or missing', async () => {
    const { pick, home, onDisk } = open();
    expect(await pick(null)).toBeNull();
    expect(await pick(toShare(DISTRIBUTION, home))).toEqual({ refusal: PICK_IT_AS_WSL });
    // One path belongs to this computer and the other to another distribution. Both get a message
    // that names the distribution that was asked for.
    for (const chosen of [home, toShare('Debian', home)]) {
      expect(await pick(chosen, inWsl)).toEqual({ refusal: expect.stringContaining('不在 Ubuntu 裡') });
    }
    // A missing folder gives null in a distribution, but an ENOENT error on this computer.
    expect(await pick(toShare(DISTRIBUTION, `${home}/gone`), inWsl)).toBeNull();
    await expect(pick(`${home}/gone`)).rejects.toThrow('ENOENT');
    expect(onDisk()).toEqual([]);
  });
});

describe.each([{}, { wslDistribution: DISTRIBUTION }])("an Environment's folder at %o", (place) => {
  it('uses the first free number, and no existing folder', async () => {
    // A folder has the plain name, and a broken link has number 2. A check that follows links
    // would call number 2 free, so 3 is right only if the link itself counts. The `$(a)` must also
    // reach the disk as it is, without a shell running it.
    const { make, home, pickedFolders } = open({
      inHome: { 'Velmora/$(a)/': '', 'Velmora/$(a) (2)': { linkTo: 'nowhere' } },
    });
    const folder = { path: join(home, 'Velmora/$(a) (3)'), ...place };
    expect(await make(' $(a) ', place)).toEqual({ ...folder, name: '$(a) (3)' });
    expect(await pickedFolders.includes(folder)).toBe(true);
  });

  it('cannot be read by other users of the computer', async () => {
    const { make, home } = open();
    await make('a', place);
    // The mask keeps the bits of the group and of others: 0o700 gives 0, but 0o755 would give
    // 0o055.
    expect(statSync(join(home, 'Velmora')).mode & 0o077).toBe(0);
  });

  it('accepts 1 to 100 characters, and stays inside its parent', async () => {
    const { make, home } = open();
    for (const name of ['  ', '字'.repeat(101)]) {
      await expect(make(name, place)).rejects.toThrow("An Environment's name is 1 to 100 characters.");
    }
    // The first name has 100 characters but 300 bytes in UTF-8, over the 255 that common Linux
    // file systems allow, so the folder needs a shorter one. A program could take `-p` for an
    // option.
    for (const name of ['字'.repeat(100), '../out', '..', '-p'])
      expect(await make(name, place)).not.toBeNull();
    // Four names gave four folders in `Velmora` and nothing beside it, so neither `..` nor
    // `../out` led out.
    expect([readdirSync(home), readdirSync(join(home, 'Velmora')).length]).toEqual([['Velmora'], 4]);
  });

  it('is null if none can be created', async () => {
    quietWarnings();
    const { make, onDisk } = open({ inHome: { Velmora: 'a file' } });
    expect([await make('a', place), onDisk()]).toEqual([null, []]);
  });
});

it("uses the Default Environment's existing folder again with its content, but never a link in its place", async () => {
  const { defaultFolder, home } = open();
  const path = join(home, 'Velmora/預設環境');
  expect(await defaultFolder()).toEqual({ path, name: '預設環境' });
  writeFiles(path, { kept: '' });
  expect([(await defaultFolder())?.path, readdirSync(path)]).toEqual([path, ['kept']]);
  rmSync(path, { recursive: true });
  // The link leads to the whole home, so following it would hand over far more than the
  // Environment's own folder.
  writeFiles(home, { 'Velmora/預設環境': { linkTo: home } });
  expect(await defaultFolder()).toBeNull();
});

// Separators, colons and control characters become "-", and dots at the start or end are dropped.
// Windows reserves device names such as CON even with an extension, hence the "_", but `console`
// only begins like one.
it.each([
  ['a/b\\c:d\n', 'a-b-c-d-'],
  ['.git', 'git'],
  ['v1. ', 'v1'],
  ['con.txt', '_con.txt'],
  ['LPT1', '_LPT1'],
  ['console', 'console'],
])('names the folder of %j %j', (name, folderName) => expect(folderNameOf(name)).toBe(folderName));
