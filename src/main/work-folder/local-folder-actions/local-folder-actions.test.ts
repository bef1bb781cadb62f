import { spawn } from 'node:child_process';
import {
  appendFileSync,
  existsSync,
  readdirSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { createBackgroundCommands } from '../commands/background-commands';
import { COMMITS_ON_NO_BRANCH } from '../git/commits-on-no-branch';
import { createGit } from '../git/create-git';
import { FILTER_NOT_TURNED_OFF } from '../git/repository-filters';
import { type Files, temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { commitFolder, createTestHost, git, pidsIn } from '../testing/test-host';
import { BOTH_PLACES, testPlace, type Where } from '../testing/test-place';
import { marksLeftIn, MERGE_REACHES_FURTHER, oneSideLeftIn, repositoriesIn } from './commit-all';
import { MOST_LEVEL_ENTRIES } from './folder-views';
import { createLocalFolderActions } from './local-folder-actions';
import { MOST_DIFF_BYTES } from './read-diff';

function actionsOf({ where = 'on this computer' as Where, host = createTestHost() } = {}) {
  return createLocalFolderActions({
    places: { ofAction: async ({ path }) => ({ ok: true, value: testPlace(path, where, host) }) },
    host,
    backgroundCommands: createBackgroundCommands(host),
    screenRecordings: { runningOf: () => null, stopRunning: async () => null },
    gitHubBase: 'https://github.com',
  });
}

const repositoryOf = (files: Files) => ({ path: commitFolder(temporaryFolder(files)) });
const refusal = (reason: string) => ({ ok: false, reason });

async function valueOf<Value>(answer: Promise<LocalFolderAnswer<Value>>): Promise<Value> {
  const settled = await answer;
  if (!settled.ok) throw new Error(JSON.stringify(settled));
  return settled.value;
}

describe('reads run no program that a repository names', () => {
  it.each(BOTH_PLACES)('while a commit does, %s', async (where) => {
    const markers = temporaryFolder();
    const mark = (name: string) => `touch ${markers}/${name}; cat`;
    const folder = repositoryOf({
      '.gitattributes': 'a* filter=lo.cal diff=shown\nb filter=tree\nc filter=\nd filter=long',
      ...Object.fromEntries(['a', 'a-touched', 'b', 'c', 'd'].map((name) => [name, 'old'])),
    });
    const { path } = folder;
    const sub = join(path, 'sub');
    writeFiles(sub, { '.gitattributes': '* filter=inner', inner: 'old' });
    commitFolder(sub);
    commitFolder(path);
    writeFiles(sub, { inner: 'mid' });
    commitFolder(sub);

    for (const [name, value] of Object.entries({
      'filter.lo.cal.clean': mark('local'),
      'filter.lo.cal.required': 'true',
      'filter..clean': mark('unnamed'),
      'filter.long.process': `touch ${markers}/process`,
      'diff.shown.textconv': mark('textconv'),
      'diff.external': `touch ${markers}/external #`,
      'diff.submodule': 'diff',
      'core.fsmonitor': `touch ${markers}/monitor #`,
      'extensions.worktreeConfig': 'true',
    })) {
      git(path, 'config', name, value);
    }
    git(path, 'config', '--worktree', 'filter.tree.clean', mark('worktree'));
    git(sub, 'config', 'filter.inner.clean', mark('submodule'));
    git(sub, 'config', 'diff.external', `touch ${markers}/submodule-external #`);
    writeFiles(path, {
      '.git/hooks/post-index-change': `#!/bin/sh\ntouch ${markers}/hook`,
      a: 'new',
      b: 'new',
      c: 'new',
      d: 'new',
      'sub/inner': 'new',
    });
    utimesSync(join(path, 'a-touched'), 1, 1);

    const actions = actionsOf({ where });
    expect((await valueOf(actions.changes(folder))).map((change) => change.path)).toEqual([
      'a',
      'b',
      'c',
      'd',
      'sub',
    ]);
    for (const name of ['a', 'b', 'c', 'd'])
      expect((await valueOf(actions.diffOf(folder, name))).text).toContain('+new');
    expect((await valueOf(actions.diffOf(folder, 'a-touched'))).text).toBe('');
    expect((await valueOf(actions.diffOf(folder, 'sub'))).text).toContain('+Subproject commit');
    await valueOf(actions.branches(folder));
    expect(readdirSync(markers)).toEqual([]);

    git(path, 'config', '--unset', 'filter.long.process');
    await valueOf(actions.commitAll(folder, 'All of it'));
    expect(readdirSync(markers)).toEqual(expect.arrayContaining(['hook', 'local', 'unnamed', 'worktree']));
  });

  it('and no file without end into the memory, also on macOS, where the system sets no bound', async () => {
    const folder = repositoryOf({ a: 'old' });
    git(folder.path, 'config', 'core.attributesFile', '/dev/zero');
    const host = createTestHost({ platform: 'darwin' });
    expect(
      await createGit({ host }).run(testPlace(folder.path, 'on this computer', host), ['status']),
    ).toMatchObject({
      ok: true,
      value: { code: null },
    });
  });

  it.each(BOTH_PLACES)('and no file without end into the memory, %s', async (where) => {
    const folder = repositoryOf({ a: 'old' });
    writeFiles(folder.path, { a: 'new' });
    git(folder.path, 'config', 'core.attributesFile', '/dev/zero');
    expect(await actionsOf({ where }).changes(folder)).toMatchObject({
      ...refusal('git_failed'),
      message: expect.stringContaining('太多記憶體'),
    });
  });

  it('also not the one that a partial clone would fetch with', async () => {
    const source = commitFolder(temporaryFolder({ a: 'old' }));
    git(source, 'config', 'uploadpack.allowFilter', 'true');
    const path = temporaryFolder();
    git(path, 'clone', '--filter=blob:none', '--no-checkout', `file://${source}`, '.');
    git(path, 'config', 'remote.origin.uploadpack', `touch ${source}/ran; git-upload-pack`);
    expect(await actionsOf().diffOf({ path }, 'a')).toMatchObject(refusal('git_failed'));
    expect(existsSync(join(source, 'ran'))).toBe(false);
  });

  it.each(['a=b', '\xff'])('and read nothing when the filter %j cannot be turned off', async (driver) => {
    const folder = repositoryOf({});
    appendFileSync(join(folder.path, '.git/config'), `[filter "${driver}"]\nclean = cat\n`, 'latin1');
    expect(await actionsOf().changes(folder)).toEqual({
      ...refusal('git_failed'),
      message: FILTER_NOT_TURNED_OFF,
    });
  });

  it.each([
    ['--local', 'lfs.extension.x.clean', ''],
    ['--worktree', 'lfs.customtransfer.x.path', ''],
    ['--local', 'any.name', 'first line\nlfs.extension.x.clean='],
  ])("nor one that the person's Git LFS would take from %s %s", async (scope, name, before) => {
    // Like Git LFS, this filter reads the settings line by line and runs what they name.
    const HOME = temporaryFolder({
      'git-lfs': String.raw`git config --list | sed -En 's/^lfs\.[a-z]+\.x\.[a-z]+=//p' | sh; cat`,
      '.gitconfig': '[filter "large"]\nclean = sh ~/git-lfs\nrequired = true',
    });
    const folder = repositoryOf({ '.gitattributes': 'a filter=large', a: 'old' });
    git(folder.path, 'config', 'extensions.worktreeConfig', 'true');
    git(folder.path, 'config', scope, name, `${before}touch ${HOME}/ran`);
    writeFiles(folder.path, { a: 'new' });

    const actions = actionsOf({ host: createTestHost({ env: { HOME } }) });
    expect(await valueOf(actions.changes(folder))).toEqual([{ path: 'a', state: 'changed' }]);
    expect((await valueOf(actions.diffOf(folder, 'a'))).text).toContain('+new');
    expect(existsSync(join(HOME, 'ran'))).toBe(false);
    await valueOf(actions.commitAll(folder, 'All of it'));
    expect(existsSync(join(HOME, 'ran'))).toBe(true);
  });

  it("but keep the person's own filters", async () => {
    const HOME = temporaryFolder({ '.gitconfig': '[filter "upper"]\nclean = tr a-z A-Z' });
    const folder = repositoryOf({ '.gitattributes': 'a filter=upper', a: 'OLD' });
    // Git LFS writes this into every repository that it works in.
    git(folder.path, 'config', 'lfs.repositoryformatversion', '0');
    writeFiles(folder.path, { a: 'old' });
    expect(await valueOf(actionsOf({ host: createTestHost({ env: { HOME } }) }).changes(folder))).toEqual([]);
  });
});

describe('changes', () => {
  it("lists the folder's own files by their state, from a folder inside a larger repository", async () => {
    const { path } = repositoryOf({
      ' app/changed': '1',
      ' app/deleted': '2',
      ' app/old': '333',
      ' app/both': '4',
      elsewhere: '555',
    });
    git(path, 'switch', '-c', 'other');
    writeFiles(path, { ' app/both': 'theirs' });
    git(commitFolder(path), 'switch', 'main');
    writeFiles(path, { ' app/both': 'ours' });
    expect(() => git(commitFolder(path), 'merge', 'other')).toThrow();
    git(path, 'mv', ' app/old', ' app/renamed');
    git(path, 'mv', 'elsewhere', ' app/moved-in');
    rmSync(join(path, ' app/deleted'));
    writeFiles(path, { ' app/changed': 'x', ' app/新/a\nb': '', outside: '' });

    const changes = await valueOf(actionsOf().changes({ path: join(path, ' app') }));
    expect(changes.toSorted((a, b) => (a.path < b.path ? -1 : 1))).toEqual([
      { path: 'both', state: 'conflicted' },
      { path: 'changed', state: 'changed' },
      { path: 'deleted', state: 'deleted' },
      { path: 'moved-in', state: 'added' },
      { path: 'renamed', previousPath: 'old', state: 'renamed' },
      { path: '新/a\nb', state: 'added' },
    ]);
  });

  it('refuses a repository whose files lie elsewhere', async () => {
    const folder = repositoryOf({ a: '' });
    git(folder.path, 'config', 'core.worktree', temporaryFolder({ secret: 'x' }));
    const actions = actionsOf();
    expect(await actions.changes(folder)).toEqual(refusal('not_a_repository'));
    expect(await actions.diffOf(folder, 'secret')).toEqual(refusal('git_failed'));
    expect(await actions.commitAll(folder, 'x')).toEqual(refusal('not_a_repository'));
  });

  it('tells a folder without a repository from one of another user, and from a computer without git', async () => {
    const folder = { path: temporaryFolder() };
    expect(await actionsOf().changes(folder)).toEqual(refusal('not_a_repository'));
    expect(await actionsOf().diffOf(folder, 'a')).toMatchObject(refusal('git_failed'));
    const host = createTestHost({ spawn: (_program, args, options) => spawn('/no/git', args, options) });
    expect(await actionsOf({ host }).changes(folder)).toEqual(refusal('git_missing'));

    const ofAnother = createTestHost({ env: { GIT_TEST_ASSUME_DIFFERENT_OWNER: '1' } });
    expect(await actionsOf({ host: ofAnother }).changes(repositoryOf({}))).toEqual({
      ...refusal('git_failed'),
      message: expect.stringContaining('git config --global --add safe.directory'),
    });
  });
});

describe('a diff', () => {
  it('shows tracked, deleted, new and binary files, and reads every path literally', async () => {
    const folder = repositoryOf({ '*': 'a\n', other: 'a\n', 'gone/file': 'a\n', picture: '\0a' });
    git(folder.path, 'config', 'color.diff', 'always');
    rmSync(join(folder.path, 'gone'), { recursive: true });
    writeFiles(folder.path, {
      '*': 'Binary files x\n',
      other: 'c\n',
      picture: '\0b',
      '--new': 'x\n\ny\n',
      'new-picture': '\0',
      'made/a': '',
    });
    const diffOf = (path: string) => actionsOf().diffOf(folder, path);

    expect(await valueOf(diffOf('*'))).toEqual({
      path: '*',
      text: expect.stringMatching(/\n-a\n\+Binary files x\n$/),
      binary: false,
      cut: false,
    });
    expect((await valueOf(diffOf('gone/file'))).text).toMatch(/\n-a\n$/);
    expect(await valueOf(diffOf('picture'))).toMatchObject({ binary: true });
    expect(await valueOf(diffOf('--new'))).toMatchObject({ text: '+x\n+\n+y', binary: false, cut: false });
    expect(await valueOf(diffOf('new-picture'))).toMatchObject({ text: '', binary: true });
    expect([await diffOf('made'), await diffOf('../x')]).toEqual([
      refusal('not_found'),
      refusal('outside_folder'),
    ]);
  });

  it('of a link tells where it leads, wherever that is, and shows nothing of what is there', async () => {
    const secret = join(temporaryFolder({ secret: 'hidden' }), 'secret');
    const folder = repositoryOf({ 'app/a': 'hidden', kept: 'old', dir: { linkTo: 'app' } });
    rmSync(join(folder.path, 'kept'));
    const links = { toFolder: 'app', broken: 'nowhere', outside: secret, kept: secret };
    for (const [name, linkTo] of Object.entries(links)) {
      writeFiles(folder.path, { [name]: { linkTo } });
      const { text } = await valueOf(actionsOf().diffOf(folder, name));
      expect(text).toContain(`\n+${linkTo}\n`);
      expect(text).not.toContain('hidden');
    }
    expect(await actionsOf().diffOf(folder, 'outside/../../x')).toEqual(refusal('outside_folder'));
    expect(git(folder.path, 'diff', '--cached')).toBe('');
  });

  it('shows what changed in a renamed file', async () => {
    const { path } = repositoryOf({ 'app/舊 名': 'a\nb\nc\n' });
    git(path, 'mv', 'app/舊 名', 'app/新 名');
    writeFiles(path, { 'app/新 名': 'a\nx\nc\n' });
    const { text } = await valueOf(actionsOf().diffOf({ path: join(path, 'app') }, '新 名'));
    expect(text).toMatch(/\nrename from app\/舊 名\nrename to app\/新 名\n.*\n a\n-b\n\+x\n c\n$/s);
  });

  it('shows a tracked Big5 file as text, also when the change made it UTF-8', async () => {
    const folder = repositoryOf({ '名單.csv': Buffer.from('a96da6570a31310a', 'hex') });
    git(folder.path, 'config', 'diff.mnemonicPrefix', 'true');
    const lines = async () => (await valueOf(actionsOf().diffOf(folder, '名單.csv'))).text.split('\n');
    writeFiles(folder.path, { '名單.csv': Buffer.from('a96da6570aa440a4470a', 'hex') });
    expect(await lines()).toEqual(expect.arrayContaining(['+++ b/名單.csv', ' 姓名', '-11', '+一二']));
    writeFiles(folder.path, { '名單.csv': '姓名\n11\n' });
    expect(await lines()).toEqual(expect.arrayContaining(['-姓名', '+姓名', ' 11']));
  });

  it('shows what is staged and then what changed, before the first commit', async () => {
    const path = temporaryFolder({ a: 'staged\n' });
    git(path, 'init');
    git(path, 'add', 'a');
    writeFiles(path, { a: 'changed\n' });
    expect((await valueOf(actionsOf().diffOf({ path }, 'a'))).text).toMatch(
      /\+staged\n.*-staged\n\+changed\n$/s,
    );
  });

  it.each(['tracked', 'untracked'])('of a large %s file is cut between two characters', async (name) => {
    const folder = repositoryOf({ tracked: '' });
    writeFiles(folder.path, { [name]: '字'.repeat(MOST_DIFF_BYTES) });
    const { text, cut } = await valueOf(actionsOf().diffOf(folder, name));
    expect([cut, text.at(-1), Buffer.byteLength(text) <= MOST_DIFF_BYTES]).toEqual([true, '字', true]);
  });
});

describe('the views of the folder', () => {
  it('lists folders first, without the git folder, and links as files', async () => {
    const path = temporaryFolder({
      'a.txt': 'abc',
      'z/.git': 'file',
      '.git/config': '',
      link: { linkTo: 'z' },
    });
    const actions = actionsOf();
    expect(await valueOf(actions.listLevel({ path }, ''))).toEqual({
      entries: [
        { name: 'z', path: 'z', kind: 'folder' },
        { name: 'a.txt', path: 'a.txt', kind: 'file', size: 3 },
        { name: 'link', path: 'link', kind: 'file', size: 1 },
      ],
      more: false,
    });
    expect(await actions.listLevel({ path }, 'a.txt')).toEqual(refusal('not_a_folder'));
    writeFiles(
      path,
      Object.fromEntries(Array.from({ length: MOST_LEVEL_ENTRIES }, (_, number) => [`z/${number}`, ''])),
    );
    const { entries, more } = await valueOf(actions.listLevel({ path }, 'z'));
    expect([entries.length, entries[0]?.path, more]).toEqual([MOST_LEVEL_ENTRIES, 'z/.git', true]);
  });

  it.runIf(process.platform === 'linux')('tells of a Big5 name why it does not open', async () => {
    const { path } = repositoryOf({});
    const inBig5 = Buffer.concat([Buffer.from(`${path}/`), Buffer.from('a96da657', 'hex')]);
    const actions = actionsOf();
    const cannotOpen = { ...refusal('unreachable_name'), message: expect.stringContaining('UTF-8') };
    writeFileSync(inBig5, 'old');
    const [file] = (await valueOf(actions.listLevel({ path }, ''))).entries;
    expect(await actions.readForViewing({ path }, file!.path)).toEqual(cannotOpen);
    commitFolder(path);
    writeFileSync(inBig5, 'new');
    const [change] = await valueOf(actions.changes({ path }));
    expect(await actions.diffOf({ path }, change!.path)).toEqual(cannotOpen);
  });

  it('shows a file of up to a million bytes', async () => {
    const path = temporaryFolder({
      big5: Buffer.from('a96da657', 'hex'),
      most: Buffer.alloc(1e6),
      more: Buffer.alloc(1e6 + 1),
    });
    const view = (name: string) => actionsOf().readForViewing({ path }, name);
    expect(await valueOf(view('big5'))).toEqual({ binary: false, text: '姓名', encoding: 'big5', size: 4 });
    expect(await valueOf(view('most'))).toEqual({ binary: true, size: 1e6 });
    expect(await view('more')).toEqual({ ...refusal('too_large'), size: 1e6 + 1, most: 1e6 });
    expect(await view('.')).toEqual(refusal('not_a_file'));
  });
});

describe("the person's steps", () => {
  it('make and switch branches, also one that has the name of a tag', async () => {
    const folder = repositoryOf({});
    const actions = actionsOf();
    git(folder.path, 'tag', 'V1');
    git(folder.path, 'update-ref', 'refs/remotes/origin/theirs', 'HEAD');
    await valueOf(actions.makeBranch(folder, 'V1'));
    await valueOf(actions.switchBranch(folder, 'main'));
    await valueOf(actions.switchBranch(folder, 'V1'));
    expect(await valueOf(actions.branches(folder))).toEqual({
      current: 'V1',
      detachedAt: null,
      branches: ['V1', 'main'],
    });

    expect(await actions.makeBranch(folder, 'main')).toEqual(refusal('branch_exists'));
    expect(await actions.switchBranch(folder, 'theirs')).toEqual(refusal('no_such_branch'));
    for (const name of [' ', 'a b', '--detach'])
      expect(await actions.makeBranch(folder, name)).toEqual(refusal('bad_branch_name'));

    git(folder.path, 'switch', '--detach');
    const detachedAt = git(folder.path, 'rev-parse', '--short', 'HEAD');
    expect(await valueOf(actions.branches(folder))).toMatchObject({ current: null, detachedAt });
    expect(await actions.push(folder)).toEqual(refusal('no_branch'));
    await valueOf(actions.switchBranch(folder, 'main'));
  });

  it('leave no commit behind on a detached HEAD, and replace no ignored file', async () => {
    const folder = repositoryOf({ '.gitignore': '.env' });
    const { path } = folder;
    const actions = actionsOf();
    git(path, 'switch', '--detach');
    writeFiles(path, { '.gitignore': '', '.env': 'theirs' });
    await valueOf(actions.commitAll(folder, 'x'));
    expect(await actions.switchBranch(folder, 'main')).toEqual({
      ...refusal('git_failed'),
      message: COMMITS_ON_NO_BRANCH,
    });
    await valueOf(actions.makeBranch(folder, 'kept'));
    await valueOf(actions.switchBranch(folder, 'main'));

    writeFiles(path, { '.env': 'secret' });
    expect(await actions.switchBranch(folder, 'kept')).toMatchObject(refusal('git_failed'));
    expect(readFileSync(join(path, '.env'), 'utf8')).toBe('secret');
  });

  it("commit the folder's changes alone, and tell what a hook objects to", async () => {
    const { path } = repositoryOf({ 'app/a': '' });
    const folder = { path: join(path, 'app') };
    const actions = actionsOf();
    writeFiles(path, { elsewhere: '' });
    git(path, 'add', 'elsewhere');
    expect(await actions.commitAll(folder, ' ')).toEqual(refusal('empty_message'));
    expect(await actions.commitAll(folder, 'x')).toEqual(refusal('nothing_to_commit'));

    writeFiles(path, { 'app/new': '', '.git/hooks/pre-commit': '#!/bin/sh\necho 格式不對; exit 1' });
    expect(await actions.commitAll(folder, 'x')).toEqual({ ...refusal('git_failed'), message: '格式不對' });
    rmSync(join(path, '.git/hooks/pre-commit'));
    const id = await valueOf(actions.commitAll(folder, ' --amend "新增" '));
    expect(git(path, 'show', '--name-only', '--format=%h %s')).toBe(`${id} --amend "新增"\n\napp/new`);
    expect(git(path, 'status', '--porcelain')).toBe('A  elsewhere');
  });

  it('run a hook that finds what it finds after a commit in the terminal', async () => {
    const folder = repositoryOf({ 'app/a': '' });
    const found = "git diff --cached --name-only -- '*.js'; git status --short --untracked-files=no";
    writeFiles(folder.path, {
      '程式.js': '',
      '.git/hooks/pre-commit': `#!/bin/sh\n(${found}) >> .git/found; exit 1`,
    });
    expect(await actionsOf().commitAll(folder, 'x')).toMatchObject(refusal('git_failed'));
    expect(() => git(folder.path, 'commit', '-m', 'x')).toThrow();
    const lines = readFileSync(join(folder.path, '.git/found'), 'utf8').trim().split('\n');
    expect([lines.length, lines.slice(0, 2)]).toEqual([4, lines.slice(2)]);
  });

  it.each(BOTH_PLACES)('commit as deleted what shows as deleted, %s', async (where) => {
    const { path } = repositoryOf({ 'app/.env': 'old', 'app/a': '', elsewhere: '' });
    const actions = actionsOf({ where });
    const folder = { path: join(path, 'app') };
    const forget = (...names: string[]) => git(folder.path, 'rm', '--cached', ...names);
    const lastCommit = () => git(path, 'show', '--name-status', '--format=');
    forget('.env');
    writeFiles(folder.path, { '.gitignore': '*', '.env': 'secret' });
    expect(await valueOf(actions.changes(folder))).toEqual([{ path: '.env', state: 'deleted' }]);
    await valueOf(actions.commitAll(folder, 'x'));
    expect(lastCommit()).toBe('D\tapp/.env');

    // With a change staged elsewhere, and nothing of the folder left.
    writeFiles(path, { elsewhere: 'staged' });
    git(path, 'add', 'elsewhere');
    forget('a');
    await valueOf(actions.commitAll(folder, 'x'));
    expect([lastCommit(), git(path, 'status', '--porcelain')]).toEqual(['D\tapp/a', 'M  elsewhere']);
  });

  it.each(['merge', 'merge --squash', 'cherry-pick', 'rebase', 'stash pop'])(
    'commit no conflict marks after a %s, and what was resolved by editing',
    async (step) => {
      const folder = repositoryOf({ 'app/a': 'old', b: 'old' });
      const { path } = folder;
      const conflicting = Buffer.from('a46aa4e50a', 'hex');
      git(path, 'switch', '-c', 'theirs');
      writeFiles(path, { 'app/a': conflicting, b: 'theirs' });
      if (step === 'stash pop') git(path, 'stash');
      else commitFolder(path);
      git(path, 'switch', 'main');
      writeFiles(path, { 'app/a': 'ours' });
      commitFolder(path);
      expect(() => git(path, ...step.split(' '), ...(step === 'stash pop' ? [] : ['theirs']))).toThrow('git');

      const actions = actionsOf();
      const refused = { ...refusal('git_failed'), message: marksLeftIn(['app/a']) };
      expect(await actions.commitAll(folder, 'x')).toEqual(refused);
      expect(git(path, 'status', '--porcelain')).toContain('UU app/a');
      writeFiles(path, { 'app/a': 'ours' });
      if (step === 'merge') {
        const answer = await actions.commitAll({ path: join(path, 'app') }, 'x');
        expect(answer).toEqual({ ...refusal('git_failed'), message: MERGE_REACHES_FURTHER });
      }
      await valueOf(actions.commitAll(folder, 'x'));
      expect([git(path, 'show', 'HEAD:app/a'), git(path, 'show', 'HEAD:b')]).toEqual(['ours', 'theirs']);
      expect(git(path, 'status', '--porcelain')).toBe('');
    },
  );

  it("drop nobody's picture in a merge, and commit no repository without its files", async () => {
    const folder = repositoryOf({ 'app/圖 一': '\0', 'app/b': '\0' });
    const { path } = folder;
    git(path, 'switch', '-c', 'theirs');
    writeFiles(path, { 'app/圖 一': '\0theirs', 'app/b': '\0theirs' });
    git(commitFolder(path), 'switch', 'main');
    writeFiles(path, { 'app/圖 一': '\0ours', 'app/b': '\0ours' });
    expect(() => git(commitFolder(path), 'merge', 'theirs')).toThrow('git');

    const actions = actionsOf();
    const app = { path: join(path, 'app') };
    const refusedWith = (message: string) => ({ ...refusal('git_failed'), message });
    writeFiles(app.path, { b: '\0both' });
    expect(await actions.commitAll(app, 'x')).toEqual(refusedWith(oneSideLeftIn(['圖 一'])));
    git(path, 'checkout', '--theirs', 'app/圖 一');
    await valueOf(actions.commitAll(app, 'x'));

    writeFiles(path, { 'app/a': '', 'app/cloned/f': '' });
    commitFolder(join(path, 'app/cloned'));
    expect(await actions.commitAll(app, 'x')).toEqual(refusedWith(repositoriesIn(['cloned/'])));
    expect(await actions.diffOf(app, 'cloned/')).toEqual(refusal('not_a_file'));
    writeFiles(path, { '.gitignore': 'cloned' });
    await valueOf(actions.commitAll(app, 'x'));
  });

  it('leave the other worktrees in the folder alone', async () => {
    const { path } = repositoryOf({ 'app/a': 'old' });
    const folder = { path: join(path, 'app') };
    git(path, 'worktree', 'add', '-b', 'other', 'app/trees/另 一*');
    writeFiles(folder.path, { a: 'new', 'trees/另 一*/app/a': 'theirs', 'trees/note': '' });
    const actions = actionsOf();
    expect((await valueOf(actions.changes(folder))).map((change) => change.path)).toEqual([
      'a',
      'trees/note',
    ]);
    await valueOf(actions.commitAll(folder, 'x'));
    expect(git(path, 'show', '--name-only', '--format=')).toBe('app/a\napp/trees/note');
    expect(await valueOf(actions.changes(folder))).toEqual([]);
    expect(git(join(folder.path, 'trees/另 一*'), 'status', '--porcelain')).toBe('M app/a');
  });

  it.each(BOTH_PLACES)('leave no lock when a filter outlives their time, %s', async (where) => {
    const marks = temporaryFolder();
    const folder = repositoryOf({});
    const filter = `echo $$ > ${marks}/pids; while [ -e ${marks}/pids ]; do sleep 0.02; done`;
    git(folder.path, 'config', 'filter.slow.clean', filter);
    writeFiles(folder.path, { a: 'text', '.git/info/attributes': '* filter=slow' });
    const timers = createHandTimers();
    const answer = actionsOf({ where, host: createTestHost({ timers }) }).commitAll(folder, 'x');
    const locks = () => readdirSync(join(folder.path, '.git')).filter((name) => name.endsWith('.lock'));
    await pidsIn(marks);
    await timers.pass(599_000);
    expect(locks()).toContain('index.lock');
    await timers.pass(1_000);
    expect(await answer).toEqual(refusal('timed_out'));
    await expect.poll(locks).toEqual([]);
  });

  it('push a branch, and only then offer its pull request', async () => {
    const folder = repositoryOf({});
    const remote = temporaryFolder();
    const actions = actionsOf();
    git(remote, 'init', '--bare');
    git(folder.path, 'switch', '-c', 'fix/#1');
    expect([await actions.push(folder), await actions.pullRequestAddress(folder)]).toEqual(
      Array(2).fill(refusal('no_remote')),
    );
    git(folder.path, 'remote', 'add', 'origin', remote);
    expect(await actions.pullRequestAddress(folder)).toEqual(refusal('not_github'));
    git(folder.path, 'remote', 'set-url', 'origin', 'git@github.com:acme/shop.git');
    git(folder.path, 'remote', 'set-url', '--push', 'origin', remote);
    expect(await actions.pullRequestAddress(folder)).toEqual(refusal('no_upstream'));

    expect(await valueOf(actions.push(folder))).toBe('origin/fix/#1');
    commitFolder(folder.path);
    expect(await actions.pullRequestAddress(folder)).toEqual(refusal('unpushed_commits'));
    expect(await valueOf(actions.push(folder))).toBe('origin/fix/#1');
    expect(git(remote, 'rev-parse', 'fix/#1')).toBe(git(folder.path, 'rev-parse', 'HEAD'));
    expect(await valueOf(actions.pullRequestAddress(folder))).toBe(
      'https://github.com/acme/shop/compare/fix%2F%231?expand=1',
    );
  });

  it('push a branch under its own name, although it was made from another one or in a clone of a single branch', async () => {
    const remote = temporaryFolder();
    git(remote, 'clone', '--bare', repositoryOf({}).path, '.');
    const folder = { path: temporaryFolder() };
    const actions = actionsOf();
    git(folder.path, 'clone', '--depth=1', `file://${remote}`, '.');
    git(folder.path, 'remote', 'set-url', 'origin', 'https://github.com/acme/shop');
    git(folder.path, 'remote', 'set-url', '--push', 'origin', remote);
    git(folder.path, 'switch', '--create', 'new', '--track', 'origin/main');
    expect(await actions.pullRequestAddress(folder)).toEqual(refusal('no_upstream'));
    for (const _ of ['first', 'second']) {
      commitFolder(folder.path);
      expect(await valueOf(actions.push(folder))).toBe('origin/new');
      expect(await valueOf(actions.pullRequestAddress(folder))).toContain('/compare/new?');
    }
    expect(git(remote, 'rev-list', '--count', 'main..new')).toBe('2');
  });

  it("tell git's usual refusals in plain words, and of others what is no advice", async () => {
    const remote = temporaryFolder();
    git(remote, 'init', '--bare', '--initial-branch=main');
    const folder = { path: temporaryFolder() };
    const { path } = folder;
    git(path, 'clone', remote, '.');
    git(path, 'switch', '--create', 'main');
    const env = { GIT_AUTHOR_NAME: '', GIT_COMMITTER_NAME: '' };
    const [actions, nobody] = [actionsOf(), actionsOf({ host: createTestHost({ env }) })];
    const refusedWith = (words: string) => ({
      ...refusal('git_failed'),
      message: expect.stringContaining(words),
    });

    expect(await actions.push(folder)).toEqual(refusedWith('這個分支還沒有任何 commit'));
    writeFiles(path, { a: 'old' });
    expect(await nobody.commitAll(folder, 'x')).toEqual(refusedWith('你的名字和信箱'));
    await valueOf(actions.commitAll(folder, 'x'));
    await valueOf(actions.push(folder));
    expect(await actions.makeBranch(folder, 'main/new')).toEqual(refusedWith('已有的分支「main」'));

    git(path, 'commit', '--amend', '-m', 'another');
    expect(await actions.push(folder)).toEqual(refusedWith('請先在終端機用 git pull 取回'));
    writeFiles(remote, { 'hooks/pre-receive': '#!/bin/sh\necho 主分支受保護; exit 1' });
    git(path, 'switch', '--create', 'other');
    expect(await actions.push(folder)).toEqual(refusedWith('遠端拒絕了這次 Push：\n主分支受保護'));
    git(path, 'remote', 'set-url', 'origin', 'http://127.0.0.1:1/a');
    expect(await actions.push(folder)).toEqual(refusedWith('連不到遠端的伺服器'));

    writeFiles(path, { a: 'new', 新檔: '' });
    await valueOf(actions.commitAll(folder, 'y'));
    writeFiles(path, { a: 'newer' });
    expect(await actions.switchBranch(folder, 'main')).toEqual(refusedWith('請先 Commit：\na'));
    git(path, 'checkout', 'a');
    git(path, 'switch', 'main');
    writeFiles(path, { 新檔: 'mine' });
    expect(await actions.switchBranch(folder, 'other')).toEqual(refusedWith('移走或改名：\n新檔'));
    writeFiles(path, { '.git/index.lock': '' });
    expect(await actions.commitAll(folder, 'z')).toEqual(refusedWith('.git/index.lock'));
    rmSync(join(path, '.git/index.lock'));
    const hook = '#!/bin/sh\necho "hint: read the rules" >&2; echo "too long" >&2; exit 1';
    writeFiles(path, { '.git/hooks/pre-commit': hook });
    expect(await actions.commitAll(folder, 'z')).toEqual({ ...refusal('git_failed'), message: 'too long' });
  });
});
