/*
 * Tests searchFiles with real files, a real worker thread and timers moved by hand. The worker
 * script is built once for all tests, and open() then makes a fresh folder and search for each
 * case. Its hook runs after the files are listed and before the worker starts, so a test can
 * change the folder in between. Matches are also noted as they arrive, which shows how far a
 * search has come before it settles.
 */
import { mkdtempSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { CANCELLED, done, failed, refused } from '../../signed-requests/request-answers';
import { buildPageScript } from '../../testing/build-page-script';
import { type Files, temporaryFolder } from '../testing/temporary-folder';
import { ask, BOTH_PLACES, resultOf, testPlace, type Where } from '../testing/test-place';
import { runMatchInAWorker } from './run-match-in-a-worker';
import { searchFiles } from './search-files';
import { type Match, MOST_SEARCHED_BYTES } from './search-job';

let built: string;
beforeAll(async () => {
  // A worker thread loads its code from a file, so the script is built into a temporary folder.
  built = mkdtempSync(join(tmpdir(), 'velmora-worker-'));
  writeFileSync(
    join(built, 'worker.cjs'),
    await buildPageScript('../main/work-folder/search/search-worker.ts'),
  );
});
afterAll(() => rmSync(built, { recursive: true }));

function open(
  files: Files,
  { where = 'on this computer' as Where, worker = 'worker.cjs', afterWalk = (_root: string) => {} } = {},
) {
  const timers = createHandTimers();
  const place = testPlace(temporaryFolder(files), where);
  const heard: Match[] = [];
  const kind = searchFiles((job, signal, found) => {
    afterWalk(place.root);
    return runMatchInAWorker(join(built, worker))(job, signal, (match) => {
      // Noted before it is passed on, so that a test can wait for a match while the search still
      // runs.
      heard.push(match);
      found(match);
    });
  }, timers);
  const search = (args: object, signal?: AbortSignal) => ask(kind, place, args, signal);
  // Joins the matches as 'path:line', so one comparison covers paths, line numbers and order.
  const found = async (args: object) =>
    ((await resultOf(search(args))).matches as Match[]).map(({ path, line }) => `${path}:${line}`).join(' ');
  return { timers, heard, search, found };
}

it.each(BOTH_PLACES)('searches only the text files of the folder, %s', async (where) => {
  const outside = temporaryFolder({ secret: '姓名' });
  // The two sizes lie on either side of the limit. 'a/largest' is exactly MOST_SEARCHED_BYTES
  // long: six bytes of text, then spaces. 'a/too-large' is padded to that many characters, but its
  // first two take three bytes each, so it is four bytes over.
  const { found } = open(
    {
      'a/big5.csv': Buffer.from('0aa96da657', 'hex'),
      'a/largest': Buffer.concat([Buffer.from('姓名')], MOST_SEARCHED_BYTES).fill(' ', 6),
      'a/too-large': '姓名'.padEnd(MOST_SEARCHED_BYTES),
      binary: '姓名\0',
      'node_modules/x': '姓名',
      'file-link': { linkTo: join(outside, 'secret') },
      'folder-link': { linkTo: outside },
      // Through the share, Windows would interpret this name as a path to the outside.
      '..\\odd': '姓名',
    },
    { where },
  );
  expect(await found({ query: '姓名' })).toBe(
    `${where === 'in WSL' ? '' : '..\\odd:1 '}a/big5.csv:2 a/largest:1`,
  );
  expect(await found({ query: '姓名', path: 'a', pattern: '*.csv' })).toBe('a/big5.csv:2');
  // A path that names a file is searched even though the pattern does not fit it.
  expect(await found({ query: '姓名', path: 'a/largest', pattern: '*.csv' })).toBe('a/largest:1');
  // Naming a file directly does not lift the size limit.
  expect(await found({ query: '姓名', path: 'a/too-large' })).toBe('');
});

it.each(BOTH_PLACES)(
  'searches no folder that was replaced with a link after the files were listed, %s',
  async (where) => {
    const outside = temporaryFolder({ a: 'secret', b: 'secret' });
    const { found } = open(
      { 'sub/a': 'secret', z: 'secret' },
      {
        where,
        afterWalk(root) {
          // The listing already holds 'sub/a', and that path now leads through the link to a file
          // with the same text. Following it would add 'sub/a:1' to the result.
          renameSync(join(root, 'sub'), join(root, 'moved'));
          symlinkSync(outside, join(root, 'sub'));
        },
      },
    );
    expect(await found({ query: 'secret' })).toBe('z:1');
  },
);

it('ignores case for a plain text, but not for a regular expression', async () => {
  // A lone \r does not end a line, so the lines are 'A.B', 'axb\rlone' and an empty one after the
  // last line break.
  const { found, search } = open({ f: 'A.B\r\naxb\rlone\n' });
  // The dot is literal in a plain text, so 'axb' does not match.
  expect(await found({ query: 'a.b' })).toBe('f:1');
  expect(await found({ query: '^a.b\\rlone$', regex: true })).toBe('f:2');
  expect(await found({ query: '^$', regex: true })).toBe('f:3');
  // The path does not exist either, so this also fixes that the expression is checked before the
  // path.
  expect(await search({ query: '(', regex: true, path: 'none' })).toEqual(failed('bad_regex'));
  // The brackets are balanced, but nested too deeply for the engine to compile.
  const nested = '('.repeat(30_000) + ')'.repeat(30_000);
  expect(await search({ query: nested, regex: true })).toEqual(failed('bad_regex'));
  expect(await search({ query: 'x', pattern: '*'.repeat(30_000) })).toEqual(failed('bad_arguments'));
  // Without regex, '(' is an ordinary text, so only the path is refused.
  expect(await search({ query: '(', path: '..' })).toEqual(refused('outside_folder'));
});

it('shortens lines, and reports whether there are more matches', async () => {
  const { search } = open({ a: 'x😀', b: 'x' });
  // The emoji takes two UTF-16 units, so a cut after two units would split it. The whole emoji is
  // dropped and 'x' remains.
  const first = { path: 'a', line: 1, text: 'x', cut: true };
  const most = (most_matches: number) => search({ query: 'x', most_line_characters: 2, most_matches });
  // Reaching the limit does not by itself mean more: two matches with two allowed give false.
  expect(await most(2)).toEqual(done({ matches: [first, { path: 'b', line: 1, text: 'x' }], more: false }));
  expect(await most(1)).toEqual(done({ matches: [first], more: true }));
});

it('stops an endless regular expression at the time limit and when it is cancelled', async () => {
  // On the 200 letters before the '!', the nested repetition tries an exponential number of
  // splits, so the worker never gets past 'b' in practice.
  const { search, timers, heard } = open({ a: 'aaa', b: `${'a'.repeat(200)}!` });
  const endless = { query: '^(a+)+$', regex: true };
  const stop = new AbortController();
  const [timed, cancelled] = [search(endless), search(endless, stop.signal)];
  // Each search has now reported its match in 'a'. Stopping earlier could end a search before any
  // match was there to keep.
  await expect.poll(() => heard).toHaveLength(2);
  stop.abort();
  expect(await cancelled).toEqual(CANCELLED);
  // Only the uncancelled search is left. At the time limit it keeps what it found and reports
  // more, while the cancelled one returned no matches.
  await timers.pass(45_000);
  expect(await timed).toEqual(done({ matches: [{ path: 'a', line: 1, text: 'aaa' }], more: true }));
});

it('fails when the worker cannot start', async () => {
  // The folder is empty, yet the worker is still started, so its load error reaches the answer.
  expect(await open({}, { worker: 'missing.cjs' }).search({ query: 'x' })).toEqual({
    outcome: 'failed',
    result: { message: expect.stringContaining('missing.cjs') },
  });
});
