/*
 * Sends requests to read, edit and list files in temporary folders, and compares both the answers
 * and what is on the disk afterwards. The editing tests share one `edit`, and with it the queues
 * that put edits of the same folder or file in order. Some of them wrap a place's `replaceFile` to
 * change the file between the reading and the writing. The atomic writing, the permission rule and
 * the glob matching are also called directly.
 */
import { execFileSync } from 'node:child_process';
import { chmodSync, chownSync, linkSync, lstatSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { CANCELLED, done, failed, failedWith, refused } from '../../signed-requests/request-answers';
import { createGit } from '../git/create-git';
import { type Files, temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { createTestHost } from '../testing/test-host';
import { ask, BOTH_PLACES, resultOf, testPlace } from '../testing/test-place';
import { CHANGED_MEANWHILE, createEditFile } from './edit-file';
import { compileGlob } from './glob';
import { LIST_FILES } from './list-files';
import { READ_FILE } from './read-file';
import { keptPermissions, writeAtomically } from './write-atomically';

/**
 * This is not valid UTF-8, because its first byte could only continue a character. Reading
 * recognises it as Big5, while editing refuses it.
 */
const BIG5_NAME = Buffer.from('a96da657', 'hex');
const placeWith = (files: Files) => testPlace(temporaryFolder(files));

describe('reading a file', () => {
  // The sizes put characters on the borders between reads. After 65,535 letters, a read of 65,536
  // bytes ends between CR and LF, which must still count as one break. After 8,191 letters, a head
  // of 8,192 bytes holds only the first byte of `字`, which must not make the file look like
  // another encoding. With a budget of 5, `abc` fits and `long` does not, and the shorter `x`
  // after it is not taken either. Beyond a million lines the total is null.
  it.each<[string, string | Buffer, object, object]>([
    ['an empty file', '', {}, { binary: false, encoding: 'utf-8', lines: [], total_lines: 0, cut: false }],
    [
      'every kind of line break',
      '\uFEFFa\r\nb\rc\n\nd\n',
      {},
      { lines: ['a', 'b', 'c', '', 'd'], total_lines: 5 },
    ],
    [
      'a CRLF that two reads share',
      `${'x'.repeat(65_535)}\r\ny`,
      { from_line: 2 },
      { lines: ['y'], total_lines: 2 },
    ],
    ['Big5', BIG5_NAME, {}, { encoding: 'big5', lines: ['姓名'], size: 4 }],
    ['a character that the head cuts', `${'a'.repeat(8_191)}字`, {}, { encoding: 'utf-8' }],
    [
      'bad bytes past the head',
      Buffer.from(`${'\n'.repeat(8_192)}\xff`, 'latin1'),
      { from_line: 8_193 },
      { lines: ['\uFFFD'] },
    ],
    ['a NUL in the head', 'a\0b', {}, { binary: true, size: 3 }],
    ['neither encoding', Buffer.from([0x81, 0x20]), {}, { binary: true }],
    [
      'a range',
      'a\nb\nc\nd',
      { from_line: 2, most_lines: 2 },
      { from_line: 2, lines: ['b', 'c'], total_lines: 4, cut: false },
    ],
    ['past the end', 'a', { from_line: 5 }, { lines: [], total_lines: 1, cut: false }],
    [
      'a cut through an emoji',
      'abc\nab😀',
      { most_line_characters: 3 },
      { lines: ['abc', 'ab'], cut_lines: [2] },
    ],
    [
      'a line of many reads',
      `${'x'.repeat(300_000)}\ny`,
      { most_line_characters: 2 },
      { lines: ['xx', 'y'], cut_lines: [1] },
    ],
    ['a spent budget', 'abc\nlong\nx', { most_characters: 5 }, { lines: ['abc'], cut: true, total_lines: 3 }],
    ['a million lines', '\n'.repeat(1_000_000), {}, { total_lines: 1_000_000 }],
    ['one line more', '\n'.repeat(1_000_001), {}, { total_lines: null }],
  ])('%s', async (_, content, args, expected) => {
    // Only the fields named in a row are compared, but a list must match in its full length.
    expect(
      await resultOf(ask(READ_FILE, placeWith({ file: content }), { path: 'file', ...args })),
    ).toMatchObject(expected);
  });

  it('refuses a folder, a pipe and a link to the outside', async () => {
    const place = placeWith({ 'folder/': '', out: { linkTo: '/etc/passwd' } });
    // Opening a pipe that nobody writes to would wait forever, so it has to be refused before an
    // ordinary open for reading.
    execFileSync('mkfifo', [join(place.root, 'pipe')]);
    const answers = await Promise.all(
      ['folder', 'pipe', 'out'].map((path) => ask(READ_FILE, place, { path })),
    );
    expect(answers).toEqual([refused('not_a_file'), refused('not_a_file'), refused('outside_folder')]);
  });
});

describe('editing a file', () => {
  const edit = createEditFile(createGit({ host: createTestHost() }));
  // The same as the limit in `edit-file.ts`, so that the tables can test a file of exactly this
  // size and one that is a byte larger.
  const MOST = 10 * 1024 * 1024;

  // If the matched bytes contain CRLF, each LF of the new text becomes CRLF, so `x\ny` is written
  // as `x\r\ny`. If only `a` is matched, the new LF stays. The old text `\nb` has to take the CR
  // before it along, or `a\r\r\nc` would remain. In `aabaabaac` the match starts at index 3,
  // inside a failed attempt from index 0. `aa` in `aaa` counts once, or the edit would be refused
  // as not unique.
  it.each<[string, string, object, string, number]>([
    [
      'literally, keeping a byte order mark',
      '\uFEFFa b',
      { old_text: 'b', new_text: '$& $1' },
      '\uFEFFa $& $1',
      1,
    ],
    [
      'after text that only begins in the same way',
      '字字字文字字文!',
      { old_text: '字字文!', new_text: '' },
      '字字字文',
      1,
    ],
    ['inside a longer run', 'aabaabaac', { old_text: 'aabaac', new_text: '-' }, 'aab-', 1],
    ['without overlap', 'aaa', { old_text: 'aa', new_text: '' }, 'a', 1],
    ['every occurrence', 'a a', { old_text: 'a', new_text: 'aa', replace_all: true }, 'aa aa', 2],
    [
      'lines that the agent sent with LF in a CRLF file, and writes CRLF',
      'a\r\nb\r\n',
      { old_text: 'a\nb', new_text: 'x\ny' },
      'x\r\ny\r\n',
      1,
    ],
    [
      'lines of which only some end in CRLF, as after an earlier edit',
      'a\r\nb\nc\r\n',
      { old_text: 'a\nb\nc', new_text: 'x\ny' },
      'x\r\ny\r\n',
      1,
    ],
    [
      'a line of a CRLF file together with the line break before it',
      'a\r\nb\r\nc',
      { old_text: '\nb', new_text: '' },
      'a\r\nc',
      1,
    ],
    ['each CR, if asked to', 'a\r\nb\r\n', { old_text: '\r', new_text: '', replace_all: true }, 'a\nb\n', 2],
    [
      'text without a line break in a CRLF file, and leaves the LF of the new text',
      'a\r\n',
      { old_text: 'a', new_text: 'x\ny' },
      'x\ny\r\n',
      1,
    ],
    ['in the largest file', 'a'.padEnd(MOST), { old_text: 'a', new_text: 'b' }, 'b'.padEnd(MOST), 1],
  ])('replaces %s', async (_, before, args, after, replaced) => {
    const place = placeWith({ file: before });
    expect(await ask(edit, place, { path: 'file', ...args })).toEqual(done({ replaced }));
    // Comparing to a boolean keeps a failure from printing ten megabytes of text.
    expect(readFileSync(join(place.root, 'file'), 'utf8') === after).toBe(true);
  });

  // In the row with 100,000 letters, each would grow to 100,000 bytes, ten billion in all, so the
  // size has to be calculated before the result is built. Half an emoji as the old text is
  // rejected as an argument, because it has no UTF-8 form of its own and would be searched for as
  // a replacement character.
  it.each<[object, string | Buffer, object]>([
    [refused('not_unique', { count: 2 }), 'a a', {}],
    [refused('not_found_text'), 'A', {}],
    [refused('not_found_text'), 'a\nb', { old_text: 'a\r\nb', new_text: 'a\r\nc' }],
    // With `indexOf`, this would exceed the test's time limit.
    [
      refused('not_found_text'),
      'a'.repeat(MOST),
      { old_text: `${'a'.repeat(50_000)}b${'a'.repeat(50_000)}` },
    ],
    [refused('not_utf8'), Buffer.concat([BIG5_NAME, Buffer.from('a')]), {}],
    [refused('git_folder'), 'a', { path: 'to-config' }],
    [refused('not_found'), 'a', { path: 'new' }],
    [failed('too_large'), 'a'.padEnd(MOST + 1), {}],
    [failed('too_large'), 'a'.repeat(100_000), { replace_all: true, new_text: 'b'.repeat(100_000) }],
    [failed('bad_arguments'), 'a', { old_text: '' }],
    [failed('bad_arguments'), '😀', { old_text: '\ud83d' }],
  ])('returns %o and does not change the file (%#)', async (answer, content, args) => {
    // The link has a harmless name but leads into `.git`, so the refusal has to depend on where
    // the path ends.
    const place = placeWith({ file: content, '.git/config': 'a', 'to-config': { linkTo: '.git/config' } });
    expect(await ask(edit, place, { path: 'file', old_text: 'a', new_text: 'b', ...args })).toEqual(answer);
    // Compares bytes, because one of the contents is not valid text.
    expect(readFileSync(join(place.root, 'file')).equals(Buffer.from(content))).toBe(true);
  });

  it.each(BOTH_PLACES)(
    "keeps the file's permissions and group, but not its setuid bit, and the link through which it was edited, %s",
    async (where) => {
      // 85 characters of three bytes make 255 bytes, the longest name that common file systems
      // allow. A temporary name made by adding to it would be too long.
      const name = '長'.repeat(85);
      const root = temporaryFolder({ [name]: 'old', link: { linkTo: name } });
      // Only root may choose any group.
      if (process.getuid?.() === 0) chownSync(join(root, name), 0, 12_345);
      // Has to follow the change of the group, because `chown` clears the setuid bit.
      chmodSync(join(root, name), 0o4750);
      const { gid } = statSync(join(root, name));
      const host = createTestHost();
      await resultOf(
        ask(edit, testPlace(root, where, host), { path: 'link', old_text: 'old', new_text: 'new' }),
      );
      // 0o4750 becomes 0o750: all permissions stay and only the setuid bit is gone.
      expect([readFileSync(join(root, name), 'utf8'), statSync(join(root, name)).mode & 0o7777]).toEqual([
        'new',
        0o750,
      ]);
      expect(statSync(join(root, name)).gid).toBe(gid);
      // The link must not have been replaced by a file, and two entries mean that no temporary
      // file is left.
      expect([lstatSync(join(root, 'link')).isSymbolicLink(), readdirSync(root).length]).toEqual([true, 2]);
      // In WSL the permissions are copied by a `chmod` started there, while on this computer no
      // such program is started.
      expect(host.started.some(({ args }) => args.includes('chmod'))).toBe(where === 'in WSL');
    },
  );

  it.runIf(process.platform === 'linux').each(BOTH_PLACES)(
    "keeps the file's access control list, %s",
    async (where) => {
      const root = temporaryFolder({ file: 'old' });
      // The entries of the list: the owner, one other user, the group, the mask, and all others.
      const list = 'pack("V(vvV)5", 2, 1, 6, -1, 2, 4, 12345, 4, 0, -1, 16, 4, -1, 32, 0, -1)';
      // Perl calls `setxattr` by its number, which is 5 on arm64 and 188 on x86-64. This sets the
      // list without needing `setfacl`.
      const setAttribute = process.arch === 'arm64' ? 5 : 188;
      const share = `($file, $name, $list) = ("file", "system.posix_acl_access", ${list});
        syscall(${setAttribute}, $file, $name, $list, length $list, 0) and die $!`;
      execFileSync('perl', ['-e', share], { cwd: root });
      const access = () => execFileSync('ls', ['-l', 'file'], { cwd: root, encoding: 'utf8' }).split(' ')[0];
      // Proves that the list was set before the edit. The `+` marks it, and the group column shows
      // its mask.
      expect(access()).toBe('-rw-r-----+');
      await resultOf(ask(edit, testPlace(root, where), { path: 'file', old_text: 'old', new_text: 'new' }));
      expect([readFileSync(join(root, 'file'), 'utf8'), access()]).toEqual(['new', '-rw-r-----+']);
    },
  );

  it.runIf(process.getuid?.() === 0)('keeps the owner of a file, unless it has two hard links', async () => {
    // The new text is shorter than the old one, so an overwritten file that was not shortened
    // would show leftovers at its end.
    const root = temporaryFolder({ file: 'old, and more', 'outside/file': 'old' });
    // Both names now stand for one file, so writing into it through `linked` would also change
    // `outside/file`.
    linkSync(join(root, 'outside/file'), join(root, 'linked'));
    for (const name of ['file', 'linked']) {
      chownSync(join(root, name), 12_345, 12_345);
      await resultOf(ask(edit, testPlace(root), { path: name, old_text: 'old', new_text: '' }));
    }
    const ownerOf = (name: string) => statSync(join(root, name)).uid;
    expect([readFileSync(join(root, 'file'), 'utf8'), ownerOf('file')]).toEqual([', and more', 12_345]);
    // The other name keeps its old text, so `linked` became a separate file, which belongs to root
    // because root created it.
    expect([readFileSync(join(root, 'outside/file'), 'utf8'), ownerOf('linked')]).toEqual(['old', 0]);
  });

  it.runIf(process.getuid?.() === 0)('ends if the owner of the file puts a pipe in its place', async () => {
    const place = placeWith({ file: 'old' });
    const file = join(place.root, 'file');
    // Runs after the file was read and its version noted, just before the writing. Opening the
    // pipe would block, so the change has to be noticed without opening it.
    const withPipe: typeof place.replaceFile = (...args) => {
      execFileSync('sh', ['-c', 'rm file && mkfifo file'], { cwd: place.root });
      chownSync(file, 12_345, 12_345);
      return place.replaceFile(...args);
    };
    const args = { path: 'file', old_text: 'old', new_text: 'new' };
    const answer = await ask(edit, { ...place, replaceFile: withPipe }, args);
    expect(answer).toEqual(failedWith(new Error(CHANGED_MEANWHILE)));
    expect(lstatSync(file).isFIFO()).toBe(true);
  });

  it('gives nobody new access to a file that cannot keep its group', () => {
    // Without its old group, a file gives the new one only what all others have: 640 becomes 600
    // and 664 becomes 644. 604 becomes 644, which gives the group nothing that its members could
    // not already do as others.
    const kept = [0o640, 0o664, 0o604].map((mode) => keptPermissions(mode, false).toString(8));
    expect(kept).toEqual(['600', '644', '644']);
  });

  it('keeps what the person saves between the reading and the writing', async () => {
    const place = placeWith({ file: 'old' });
    const savedMeanwhile: typeof place.replaceFile = (...args) => {
      // The save changes the size and the modification time, so the version checked before the
      // replacement no longer matches.
      writeFiles(place.root, { file: 'old, by the person' });
      return place.replaceFile(...args);
    };
    const args = { path: 'file', old_text: 'old', new_text: 'new' };
    const answer = await ask(edit, { ...place, replaceFile: savedMeanwhile }, args);
    expect(answer).toEqual(failedWith(new Error(CHANGED_MEANWHILE)));
    // The temporary file must be gone as well when the replacement is refused.
    expect(readdirSync(place.root)).toEqual(['file']);
    expect(readFileSync(join(place.root, 'file'), 'utf8')).toBe('old, by the person');
  });

  it('loses no edit of several at the same time, also through a folder inside, and writes nothing for a cancelled one', async () => {
    const root = temporaryFolder({ 'inner/file': 'a b c d' });
    const stop = new AbortController();
    const replace = (old_text: string, signal?: AbortSignal) =>
      ask(edit, testPlace(root), { path: 'inner/file', old_text, new_text: 'x' }, signal);
    const throughInner = { path: 'file', old_text: 'd', new_text: 'x' };
    // All four requests begin before any has finished. Three go through the outer folder and one
    // through the inner, so only a queue for the file itself can keep the fourth from overlapping
    // with them.
    const answers = Promise.all([
      replace('a'),
      replace('b'),
      replace('c', stop.signal),
      ask(edit, testPlace(join(root, 'inner')), throughInner),
    ]);
    // Comes before the third edit has had its turn, so `c` must survive.
    stop.abort();
    expect((await answers)[2]).toEqual(CANCELLED);
    // If one edit had overwritten another, `a`, `b` or `d` would be back.
    expect(readFileSync(join(root, 'inner/file'), 'utf8')).toBe('x x c x');
  });

  it('edits a folder while another one does not respond', async () => {
    const args = { path: 'file', old_text: 'old', new_text: 'new' };
    const stuck = placeWith({ file: 'old' });
    // This lookup never ends, so its folder's queue stays blocked. Not awaiting it lets the next
    // line show that another folder has its own queue.
    void ask(edit, { ...stuck, resolveInside: () => new Promise<never>(() => {}) }, args);
    expect(await ask(edit, placeWith({ file: 'old' }), args)).toEqual(done({ replaced: 1 }));
  });

  it('writes through a private temporary file, and deletes it if a step fails', async () => {
    const root = temporaryFolder({ file: 'old' });
    const failing = writeAtomically(join(root, 'file'), Buffer.from('new'), {
      isOpenAt: async () => true,
      async copyMode(temporaryName) {
        // Puts the temporary file's permissions into the error, which shows them at this very step
        // and makes the step fail at the same time.
        throw new Error(`mode ${(statSync(join(root, temporaryName)).mode & 0o777).toString(8)}`);
      },
    });
    await expect(failing).rejects.toThrow('mode 600');
    // The failure must leave neither the temporary file nor a changed original.
    expect([readdirSync(root), readFileSync(join(root, 'file'), 'utf8')]).toEqual([['file'], 'old']);
  });
});

describe('listing', () => {
  const files = { 'src/a.ts': 'abc', 'src/deep/b.ts': '', 'src/c.md': '' };

  it('returns paths relative to the Work Folder, and reports if there are more', async () => {
    const list = (args: object) => resultOf(ask(LIST_FILES, placeWith(files), { path: 'src', ...args }));
    // Without `recursive`, the folder `src/deep` is listed but not the file in it.
    expect(await list({})).toMatchObject({
      entries: [
        { path: 'src/a.ts', kind: 'file', size: 3 },
        { path: 'src/c.md' },
        { path: 'src/deep', kind: 'folder', size: null },
      ],
    });
    const scripts = { pattern: '*.ts', recursive: true };
    // Exactly two files match, so a full list alone does not mean that there are more. With a
    // limit of one, the next call has to report the second.
    expect(await list({ ...scripts, most_entries: 2 })).toMatchObject({
      entries: [{}, { path: 'src/deep/b.ts' }],
      more: false,
    });
    expect(await list({ ...scripts, most_entries: 1 })).toMatchObject({
      entries: [{ path: 'src/a.ts' }],
      more: true,
    });
    expect(await ask(LIST_FILES, placeWith(files), { path: 'src/a.ts' })).toEqual(refused('not_found'));
  });

  it.each([
    ['*.ts', ['a.ts', 'x/y/.ts'], ['a.tsx', 'a.ts/b', 'ats']],
    ['src/*.ts', ['src/a.ts'], ['src/x/a.ts', 'x/src/a.ts']],
    ['src/**/*.ts', ['src/a.ts', 'src/x/y/a.ts'], ['srcx/a.ts', 'src.ts']],
    ['**/a', ['a', 'x/y/a'], ['xa', 'a/b']],
    ['src/**', ['src/x/y'], ['src']],
    ['a/?', ['a/😀'], ['a/', 'a/bc', 'a//']],
    ['[a]{b}\\', ['[a]{b}\\'], ['ab']],
    // A regular expression for this pattern would exceed the test's time limit.
    [`${'*a'.repeat(20)}*b`, [`${'a'.repeat(200)}b`], ['a'.repeat(200)]],
  ])('the glob %s', (pattern, passing, others) => {
    // Filtering keeps the order, so the result equals `passing` only if each of those matches and
    // none of the others does.
    expect([...passing, ...others].filter(compileGlob(pattern))).toEqual(passing);
  });
});
