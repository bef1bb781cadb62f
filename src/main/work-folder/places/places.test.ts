/*
 * Checks how paths are resolved, folders are walked and picked folders are looked up, mostly on
 * real temporary folders. The grouped tests run for each entry of `BOTH_PLACES`, so one set of
 * expectations holds for all of them unless a test names a difference. The tests after the group
 * need no such pair: they call `isInside` directly or build their own `createFolderPlaces`. The
 * last test changes one folder tree step by step, so the order of its statements matters.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, renameSync, rmSync, symlinkSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { isThePlace, type LocalFolderPlace, placeKeyOf } from '@velmora/core/platform/local-folder-place';
import { temporaryFolder } from '../testing/temporary-folder';
import { createTestHost } from '../testing/test-host';
import { BOTH_PLACES, testPlace } from '../testing/test-place';
import { DISTRIBUTION, testWslProgram } from '../testing/test-wsl';
import type { FolderPlace, WalkEntry, WalkOptions } from './folder-place';
import { createFolderPlaces } from './folder-places';
import { isInside } from './resolve-inside';

/**
 * Collects a whole walk from the root of the place. An error inside the walk rejects this promise,
 * and the entries found before it are lost.
 */
async function walked(place: FolderPlace, options: WalkOptions): Promise<WalkEntry[]> {
  const entries = [];
  for await (const entry of place.walk(place.root, options)) entries.push(entry);
  return entries;
}

describe.each(BOTH_PLACES)('a place %s', (where) => {
  // The last column holds either a path below the root, which starts with a slash, or the reason
  // for a refusal. With `false`, missing parts are allowed, but a link on the way is still
  // followed: `in/new` becomes `/src/new`.
  it.each<[string, boolean, string]>([
    ['.', true, '/'],
    ['src/../src/a.txt', true, '/src/a.txt'],
    ['in/a.txt', true, '/src/a.txt'],
    ['x/y/z', false, '/x/y/z'],
    ['in/new', false, '/src/new'],
    ['x/y/z', true, 'not_found'],
    ['src/a.txt/below', true, 'not_found'],
    ['..', true, 'outside_folder'],
    ['../app-old/secret', true, 'outside_folder'],
    ['/etc/passwd', true, 'outside_folder'],
    ['\\\\server\\share', false, 'outside_folder'],
    ['C:secret', false, 'outside_folder'],
    ['out', true, 'outside_folder'],
    ['out/secret', true, 'outside_folder'],
    ['out/new/deep', false, 'outside_folder'],
    ['dangling', false, 'outside_folder'],
    ['dangling/below', false, 'outside_folder'],
  ])('resolves %j (must exist: %s) to %s', async (relative, mustExist, expected) => {
    // `app-old` begins with the name of the root, so a plain comparison of text would wrongly
    // accept it. The target of `dangling` does not exist, yet a write through that link would land
    // outside.
    const parent = temporaryFolder({
      'app/src/a.txt': '',
      'app/in': { linkTo: 'src' },
      'app/out': { linkTo: '../app-old' },
      'app/dangling': { linkTo: '../not-yet' },
      'app-old/secret': '',
    });
    const place = testPlace(join(parent, 'app'), where);
    const resolved = await place.resolveInside(relative, { mustExist });
    expect(resolved.ok ? `/${place.relativeOf(resolved.path)}` : resolved.reason).toBe(expected);
  });

  it('walks each level by name, and enters no link and no skipped folder', async () => {
    const root = temporaryFolder({
      'B/.git': 'a file',
      'B/with\ttab': '',
      'a/deep/x': '12345',
      'a-b': '',
      '.git/config': '',
      'node_modules/x/y': '',
      link: { linkTo: 'a' },
    });
    // The time is given in seconds, so the half second must come back as `.500Z`.
    utimesSync(join(root, 'a/deep/x'), 1, 1_700_000_000.5);
    const place = testPlace(root, where);
    const entries = await walked(place, { recursive: true });
    // `a-b` comes after everything in `a`. Sorting whole paths would put it before `a/deep`,
    // because a hyphen sorts before a slash. Skipped folders are listed themselves, but not their
    // content.
    expect(entries.map(({ relative }) => relative).join(' ')).toBe(
      '.git a a/deep a/deep/x a-b B B/.git B/with\ttab link node_modules',
    );
    expect(entries[3]).toEqual({
      relative: 'a/deep/x',
      absolute: join(root, 'a/deep/x'),
      kind: 'file',
      size: 5,
      modifiedAt: '2023-11-14T22:13:20.500Z',
      link: false,
      regular: true,
    });
    // The status is that of the link itself: its size is the length of its target text, `a`, so 1.
    expect(entries[8]).toMatchObject({ kind: 'file', size: 1, link: true, regular: false });
    expect(await walked(place, { recursive: false })).toHaveLength(6);
  });

  it('skips a folder that cannot be read, but fails if that is the start', async () => {
    // This `find` fails like the real one after a folder that it may not read.
    const bin = temporaryFolder({ find: '#!/bin/sh\n/usr/bin/find "$@"; exit 1' });
    const host = createTestHost({ env: { PATH: `${bin}:${process.env.PATH}` } });
    const root = temporaryFolder({ 'a/x': '', 'gone/x': '', z: '' });
    // The path is built from bytes, because Node would encode a string as UTF-8 and could not
    // produce this name.
    const big5 = Buffer.concat([Buffer.from(`${root}/`), Buffer.from('b4fab8d5', 'hex')]);
    mkdirSync(big5);
    const place = testPlace(root, where, host);
    const names: string[] = [];
    // The walk pauses at each entry. On this computer, it reads a folder only when the next entry
    // is requested, so `gone` is deleted between being listed and being read.
    for await (const { relative } of place.walk(root, { recursive: true })) {
      names.push(relative);
      if (relative === 'gone') rmSync(join(root, 'gone'), { recursive: true });
    }
    // Only these names are required, because the places may differ in what they report for the
    // unreadable folders.
    expect(names).toEqual(expect.arrayContaining(['a', 'a/x', 'gone', 'z']));
    rmSync(root, { recursive: true });
    await expect(walked(place, { recursive: true })).rejects.toThrow(/no such file/i);
  });

  it('walks every level of a folder that is thousands of levels deep', async () => {
    const root = temporaryFolder();
    // The 1,900 levels take 3,800 characters, which leaves room for the root within the 4,096
    // bytes that Linux allows for a path. Each level holds one folder, so the number of entries
    // equals the depth.
    mkdirSync(join(root, 'a/'.repeat(1_900)), { recursive: true });
    try {
      for (const namesOnly of [true, false])
        expect(await walked(testPlace(root, where), { recursive: true, namesOnly })).toHaveLength(1_900);
    } finally {
      // Node's own function fails at this depth.
      execFileSync('rm', ['-r', join(root, 'a')]);
    }
  });

  it('lets the main process work between two entries, however slow the use of each is', async () => {
    const place = testPlace(temporaryFolder({ a: '', b: '', c: '' }), where);
    let turns = 0;
    // Counts the turns of the event loop. Two uses with the same count ran without a pause between
    // them.
    let counting = setImmediate(function count() {
      turns++;
      counting = setImmediate(count);
    });
    const turnsAtUses: number[] = [];
    // Notes the current turn, then blocks the process for 20 ms. It returns true so that it can
    // also serve as `needsStatus` and request each status.
    function useSlowly() {
      turnsAtUses.push(turns);
      const end = performance.now() + 20;
      while (performance.now() < end);
      return true;
    }
    for await (const _ of place.walk(place.root, { recursive: true, needsStatus: useSlowly })) useSlowly();
    clearImmediate(counting);
    // On this computer, three calls of `needsStatus` and three loop bodies each need a turn of
    // their own, which makes 6. In WSL, 3 different turns are expected.
    expect(new Set(turnsAtUses).size).toBe(where === 'in WSL' ? 3 : 6);
  });

  it('stops a walk between two entries', async () => {
    const place = testPlace(temporaryFolder({ a: '', b: '' }), where);
    const stop = new AbortController();
    // The iterator is driven by hand, so that the abort falls exactly between two requests.
    const entries = place.walk(place.root, { recursive: true, signal: stop.signal })[Symbol.asyncIterator]();
    await entries.next();
    stop.abort();
    await expect(entries.next()).rejects.toThrow('aborted');
  });
});

it('a path is only inside a folder if all parts of the folder match, on Windows without regard to case', () => {
  expect(isInside('C:\\Work\\App', 'c:\\work\\APP\\a', 'win32')).toBe(true);
  // The root already ends with a separator. With a second one added, it would no longer be the
  // start of `C:\a\`.
  expect(isInside('C:\\', 'C:\\a', 'win32')).toBe(true);
  expect(isInside('C:\\Work\\App', 'C:\\Work\\App2', 'win32')).toBe(false);
  expect(isInside('/work/app', '/work/App/a', 'linux')).toBe(false);
});

it('searches only once for a folder whose disk no longer answers, and finds the others', async () => {
  const searched: string[] = [];
  const places = createFolderPlaces({
    pickedFolders: { includes: async () => true },
    host: createTestHost(),
    findFolder(path) {
      searched.push(path);
      return path === '/dead' ? new Promise(() => {}) : Promise.resolve(path);
    },
  });
  // These calls are not awaited, because the search for `/dead` never settles. The later ones must
  // join the search under way.
  for (let look = 0; look < 5; look++) void places.ofAction({ path: '/dead' });
  for (let look = 0; look < 2; look++)
    expect(await places.ofAction({ path: '/here' })).toMatchObject({ ok: true, value: { root: '/here' } });
  // `/here` appears twice: a search that has finished is not reused for the next look.
  expect(searched).toEqual(['/dead', '/here', '/here']);
});

it('only has a place for a picked folder that exists', async () => {
  const parent = temporaryFolder({ 'picked/inner/': '', 'gone/': '', link: { linkTo: 'picked' } });
  const at = (name: string, wslDistribution?: string): LocalFolderPlace => ({
    path: join(parent, name),
    ...(wslDistribution && { wslDistribution }),
  });
  const share = { path: '\\\\wsl$\\Ubuntu\\home' };
  const picked = [
    at('picked'),
    at('gone'),
    share,
    at('picked', DISTRIBUTION),
    at('gone', DISTRIBUTION),
    at('picked', 'Removed'),
  ];
  rmSync(join(parent, 'gone'), { recursive: true });
  const places = createFolderPlaces({
    pickedFolders: { includes: async (folder) => picked.some((each) => isThePlace(each, folder)) },
    host: createTestHost(),
    wslProgram: testWslProgram(),
  });
  // Gives the outcome of a request first, then that of an action. `not_a_picked_folder ok` means
  // that only the action was accepted.
  const outcomes = async (folder: LocalFolderPlace) =>
    [await places.ofRequest(folder), await places.ofAction(folder)]
      .map((found) => (found.ok ? 'ok' : found.reason))
      .join(' ');

  expect(await outcomes(at('picked'))).toBe('ok ok');
  // The link itself was not picked, so a request is refused, while an action reaches the picked
  // folder behind it.
  expect(await outcomes(at('link'))).toBe('not_a_picked_folder ok');
  expect(await outcomes(at('picked/inner'))).toBe('not_a_picked_folder not_a_picked_folder');
  expect(await outcomes(at('gone'))).toBe('folder_missing folder_missing');
  expect(await outcomes(at('never'))).toBe('not_a_picked_folder folder_missing');
  expect(await outcomes(share)).toBe('wsl_share_folder wsl_share_folder');
  expect(await outcomes(at('picked', 'Other'))).toBe('not_a_picked_folder not_a_picked_folder');
  expect(await outcomes(at('gone', DISTRIBUTION))).toBe('folder_missing folder_missing');
  expect(await outcomes(at('picked', 'Removed'))).toBe('folder_missing folder_missing');

  // The folder was moved, and replaced with a link.
  renameSync(join(parent, 'picked'), join(parent, 'moved'));
  symlinkSync('moved', join(parent, 'picked'));
  for (const folder of [at('picked'), at('picked', DISTRIBUTION)]) {
    const request = await places.ofRequest(folder);
    const action = await places.ofAction(folder);
    // The root follows the folder to its new location, but the key stays that of the picked path.
    // If either lookup fails, the left side is `false` and the comparison fails.
    expect(request.ok && action.ok && [request.place, action.value]).toEqual(
      Array(2).fill(expect.objectContaining({ root: join(parent, 'moved'), key: placeKeyOf(folder) })),
    );
  }

  // Looked up before `.git` exists, because the same lookup fails afterwards.
  const inWsl = await places.ofAction(at('picked', DISTRIBUTION));
  // A pull can have put the link there.
  mkdirSync(join(parent, '.git'));
  for (const folder of [at('picked'), at('picked', DISTRIBUTION)])
    expect(await outcomes(folder)).toBe('folder_missing folder_missing');
  expect(inWsl.ok && inWsl.value.fileSystemPath('/home/a b')).toBe('\\\\wsl.localhost\\Ubuntu\\home\\a b');
});
