/*
 * Checks the diffs that `diffOf` returns, by running git on temporary repositories. The tests
 * prepare a folder, change files in it, and compare the text and the flags of the answer, or its
 * refusal. Together they take the separate ways to a diff: tracked files, untracked files,
 * untracked links, and repositories without a commit.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { git } from '../testing/test-host';
import { MOST_DIFF_BYTES } from './read-diff';
import { actionsOf, repositoryOf, refusal, valueOf } from '../testing/folder-actions';

describe('a diff', () => {
  it('shows tracked, deleted, new and binary files, and never interprets a path as a pattern', async () => {
    const folder = repositoryOf({ '*': 'a\n', other: 'a\n', 'gone/file': 'a\n', picture: '\0a' });
    // With this setting git would put colour codes around the lines, and the patterns below would
    // no longer match.
    git(folder.path, 'config', 'color.diff', 'always');
    rmSync(join(folder.path, 'gone'), { recursive: true });
    writeFiles(folder.path, {
      '*': 'Binary files x\n',
      other: 'c\n',
      picture: '\0b',
      '--new': 'x\n\ny\n',
      'of-windows': 'x\r\ny\r\n',
      'new-picture': '\0',
      'made/a': '',
    });
    const diffOf = (path: string) => actionsOf().diffOf(folder, path);

    // As a pattern, `*` would also match the other files, and their diffs would follow the line
    // that must be last here. The content line begins with "+", so its words do not count as git's
    // notice about a binary file.
    expect(await valueOf(diffOf('*'))).toEqual({
      path: '*',
      text: expect.stringMatching(/\n-a\n\+Binary files x\n$/),
      binary: false,
      cut: false,
    });
    expect((await valueOf(diffOf('gone/file'))).text).toMatch(/\n-a\n$/);
    expect(await valueOf(diffOf('picture'))).toMatchObject({ binary: true });
    expect(await valueOf(diffOf('--new'))).toMatchObject({ text: '+x\n+\n+y', binary: false, cut: false });
    // The page would show a carriage return at the end as a hidden character.
    expect(await valueOf(diffOf('of-windows'))).toMatchObject({ text: '+x\r\n+y' });
    expect(await valueOf(diffOf('new-picture'))).toMatchObject({ text: '', binary: true });
    // `made` is a folder, so there is no file to read. `../x` is refused before git runs, because
    // its parent lies outside.
    expect([await diffOf('made'), await diffOf('../x')]).toEqual([
      refusal('not_found'),
      refusal('outside_folder'),
    ]);
  });

  it("of a link shows the link's target, wherever that is, but not the content of the target", async () => {
    const secret = join(temporaryFolder({ secret: 'hidden' }), 'secret');
    const folder = repositoryOf({ 'app/a': 'hidden', kept: 'old', dir: { linkTo: 'app' } });
    rmSync(join(folder.path, 'kept'));
    // `kept` is tracked, so its diff is made against the last commit. The other four are new and
    // go through the separate index.
    const links = { toFolder: 'app', broken: 'nowhere', loop: 'loop', outside: secret, kept: secret };
    for (const [name, linkTo] of Object.entries(links)) {
      writeFiles(folder.path, { [name]: { linkTo } });
      const { text } = await valueOf(actionsOf().diffOf(folder, name));
      expect(text).toContain(`\n+${linkTo}\n`);
      expect(text).not.toContain('hidden');
    }
    expect(await actionsOf().diffOf(folder, 'outside/../../x')).toEqual(refusal('outside_folder'));
    // The new links were marked as added only in the scratch index, so the repository's own index
    // must still match the commit.
    expect(git(folder.path, 'diff', '--cached')).toBe('');
  });

  it('shows what changed in a renamed file', async () => {
    const { path } = repositoryOf({ 'app/舊 名': 'a\nb\nc\n' });
    git(path, 'mv', 'app/舊 名', 'app/新 名');
    writeFiles(path, { 'app/新 名': 'a\nx\nc\n' });
    // Asked about the new name alone, git reports an added file. That "A" makes `readDiff` read
    // the status of the whole folder, find the old name there, and pass both paths to the diff.
    const { text } = await valueOf(actionsOf().diffOf({ path: join(path, 'app') }, '新 名'));
    expect(text).toMatch(/\nrename from app\/舊 名\nrename to app\/新 名\n.*\n a\n-b\n\+x\n c\n$/s);
  });

  it('shows a tracked Big5 file as text, even if the change converted it to UTF-8', async () => {
    const folder = repositoryOf({ '名單.csv': Buffer.from('a96da6570a31310a', 'hex') });
    // This setting would replace the prefix `b/` that is expected below.
    git(folder.path, 'config', 'diff.mnemonicPrefix', 'true');
    const lines = async () => (await valueOf(actionsOf().diffOf(folder, '名單.csv'))).text.split('\n');
    writeFiles(folder.path, { '名單.csv': Buffer.from('a96da6570aa440a4470a', 'hex') });
    expect(await lines()).toEqual(expect.arrayContaining(['+++ b/名單.csv', ' 姓名', '-11', '+一二']));
    writeFiles(folder.path, { '名單.csv': '姓名\n11\n' });
    // The name has other bytes in UTF-8, so it appears as removed and added with the same text.
    // The digits have the same bytes in both encodings and stay unchanged.
    expect(await lines()).toEqual(expect.arrayContaining(['-姓名', '+姓名', ' 11']));
  });

  it('before the first commit, shows what is staged and then what was changed since', async () => {
    const path = temporaryFolder({ a: 'staged\n' });
    git(path, 'init');
    git(path, 'add', 'a');
    writeFiles(path, { a: 'changed\n' });
    // Without a commit there is no HEAD to compare with, so two diffs are joined: the index
    // against nothing, then the folder against the index.
    expect((await valueOf(actionsOf().diffOf({ path }, 'a'))).text).toMatch(
      /\+staged\n.*-staged\n\+changed\n$/s,
    );
  });

  it.each(['tracked', 'untracked'])('of a large %s file is cut between two characters', async (name) => {
    const folder = repositoryOf({ tracked: '' });
    // The character takes three bytes, and 500000 is 3 × 166666 + 2, so the limit falls inside a
    // character.
    writeFiles(folder.path, { [name]: '字'.repeat(MOST_DIFF_BYTES) });
    const { text, cut } = await valueOf(actionsOf().diffOf(folder, name));
    expect([cut, text.at(-1), Buffer.byteLength(text) <= MOST_DIFF_BYTES]).toEqual([true, '字', true]);
  });
});
