/*
 * Exercises `createGit` and `entersGitFolder` against real repositories in temporary folders. One
 * group asks which paths belong to git, including hook folders and settings files that the
 * configuration names. Another asks which folders `repositoryOf` accepts as the owners of their
 * git folder, and the last asks when links in the git folder forbid writing. Within a test the
 * steps build on each other: later expectations depend on settings, links and removals made
 * earlier, so their order matters.
 */
import { execFileSync } from 'node:child_process';
import { cpSync, existsSync, mkdirSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { type Files, temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { commitFolder, createTestHost, git, TEST_ENV } from '../testing/test-host';
import { BOTH_PLACES, testPlace, type Where } from '../testing/test-place';
import { createGit, linkOutsideMessage, UNKNOWN_WORK_TREE } from './create-git';
import { entersGitFolder } from './git-folder';

/** A folder with the git folders that git itself makes, each under another name. */
function folderWithRepositories(): string {
  // `.github` and `HEAD` are decoys in the work tree: one name starts like `.git`, the other
  // equals that of a file in a git folder.
  const root = temporaryFolder({ 'plain/a': '', 'plain/.github/x': '', 'plain/HEAD': '' });
  commitFolder(join(root, 'plain'));
  const run = (...args: string[]) => execFileSync('git', args, { cwd: root, env: TEST_ENV, stdio: 'pipe' });
  // Leaves only a `.git` file in `separate`, while the git folder itself lies in `kept`.
  run('init', `--separate-git-dir=${root}/kept`, 'separate');
  run('clone', '--bare', 'plain', 'bare');
  // The bare clone must exist before `plain` gets its own branch `more`. Otherwise the clone would
  // copy that branch, and `-b more` would fail here.
  run('-C', 'bare', 'worktree', 'add', '-b', 'more', 'tree');
  run('-C', 'plain', 'worktree', 'add', '-b', 'more', '../linked');
  // Newer versions of git refuse to clone a submodule from a local path unless this setting allows
  // it.
  run('-C', 'plain', '-c', 'protocol.file.allow=always', 'submodule', 'add', `${root}/plain`, 'module');
  // Without this commit, the added submodule would show up in the `git status` that a later test
  // expects to be empty.
  run('-C', 'plain', 'commit', '-m', 'A submodule');
  return root;
}

it("treats a file as one of git's own if the person's settings are a link to it", async () => {
  const root = temporaryFolder({ gitconfig: '[user]\n\tname = Ming\n', other: '' });
  const host = createTestHost({
    env: { HOME: temporaryFolder({ '.gitconfig': { linkTo: `${root}/gitconfig` } }) },
  });
  const enters = (path: string) =>
    entersGitFolder(createGit({ host }), testPlace(root, undefined, host), path);
  for (const folder of [root, commitFolder(root)])
    expect([await enters(`${folder}/gitconfig`), await enters(`${folder}/other`)]).toEqual([true, false]);
});

describe.each(BOTH_PLACES)('%s', (where: Where) => {
  const host = createTestHost();
  const gitOf = createGit({ host });

  it('finds the repository and its hooks below a folder whose name has line feeds and spaces', async () => {
    // The spaces at both ends and the doubled line feed would expose any code that trims git's
    // answers or splits them into lines.
    const root = temporaryFolder({ ' a\n\nb / c\nd /x': '' });
    const top = commitFolder(join(root, ' a\n\nb '));
    // Git resolves a relative hooks path from the top of the work tree here, so `tools/pre-commit`
    // counts although nobody has created it.
    git(top, 'config', 'core.hooksPath', 'tools');
    const place = testPlace(join(top, ' c\nd '), where, host);
    expect(await gitOf.repositoryOf(place, 'write')).toEqual({ ok: true, value: ' c\nd /' });
    const enters = (path: string) => entersGitFolder(gitOf, testPlace(top, where, host), join(top, path));
    expect([await enters('tools/pre-commit'), await enters('other')]).toEqual([true, false]);
  });

  it("recognises git's own files, whatever the name of their folder", async () => {
    const root = folderWithRepositories();
    const enters = (path: string) => entersGitFolder(gitOf, testPlace(root, where, host), join(root, path));
    for (const path of [
      'plain/.git',
      'plain/.GIT/config',
      'linked/.git',
      'kept/config',
      'kept/hooks/new/hook',
      'bare/config',
      'bare/worktrees/tree/config.worktree',
    ])
      expect([path, await enters(path)]).toEqual([path, true]);
    // Only the named folder and what lies below it count: `.husky/_/pre-commit` is git's, but
    // `.husky/pre-commit`, one level higher, is not.
    git(join(root, 'plain'), 'config', 'core.hooksPath', '.husky/_');
    for (const path of ['plain/.husky/_/pre-commit', 'plain/.husky/_/new/hook'])
      expect([path, await enters(path)]).toEqual([path, true]);
    for (const path of [
      'plain/.husky/pre-commit',
      'plain/a',
      'plain/.github/x',
      'plain/HEAD',
      'separate/new/b',
      'bare/tree/a',
      'new',
    ])
      expect([path, await enters(path)]).toEqual([path, false]);

    // The link starts in `plain/.git/hooks`, so three steps up reach the common root, and the
    // hook's real file is `linked/check`.
    writeFiles(root, {
      'linked/.git-hooks/own': '',
      'linked/check': '',
      'plain/.git/hooks/pre-push': { linkTo: '../../../linked/check' },
    });
    // While this setting exists, git ignores `.git/hooks`, and the link there would have no
    // effect.
    git(join(root, 'plain'), 'config', '--unset', 'core.hooksPath');
    expect([await enters('linked/check'), await enters('linked/.git-hooks/new')]).toEqual([true, false]);
    // Now the whole hooks folder becomes a link instead of one hook, so the two answers swap:
    // `linked/check` is an ordinary file again.
    rmSync(join(root, 'plain/.git/hooks'), { recursive: true });
    writeFiles(root, { 'plain/.git/hooks': { linkTo: '../../linked/.git-hooks' } });
    expect([await enters('linked/check'), await enters('linked/.git-hooks/new')]).toEqual([false, true]);

    // Git resolves this from the folder of the settings file, so `../separate/settings` in
    // `kept/config` means `separate/settings`.
    git(join(root, 'separate'), 'config', 'include.path', '../separate/settings');
    // The condition does not hold for this repository, but the file must count all the same.
    git(join(root, 'separate'), 'config', 'includeIf.gitdir:/other/.path', '../separate/of-others');
    writeFiles(root, { 'separate/settings': '', 'separate/of-others': '', 'separate/mine': '' });
    for (const [path, isOfGit] of Object.entries({ settings: true, 'of-others': true, mine: false }))
      expect([path, await enters(`separate/${path}`)]).toEqual([path, isOfGit]);
    // A clone into these would bring hooks and settings with it.
    git(join(root, 'separate'), 'config', 'core.hooksPath', 'tools/git/hooks');
    // `--add` keeps the first `include.path`; a plain `config` would replace it.
    git(join(root, 'separate'), 'config', '--add', 'include.path', '../separate/of-team/settings');
    for (const [path, isOfGit] of Object.entries({ tools: true, 'of-team': true, 'tools/other': false }))
      expect([path, await enters(`separate/${path}`)]).toEqual([path, isOfGit]);
    // Makes `kept/hooks` the hooks folder again for the check below.
    git(join(root, 'separate'), 'config', '--unset', 'core.hooksPath');
    // The section has no closing bracket, so git fails when it reads these settings. The files in
    // `kept` must be recognised even then.
    writeFiles(root, { 'separate/settings': '[damaged' });
    expect([await enters('kept/hooks/new'), await enters('separate/settings')]).toEqual([true, false]);
  });

  it('accepts a repository only in its own folders, not where a received folder leads to it', async () => {
    const root = folderWithRepositories();
    const prefixOf = (folder: string) =>
      gitOf.repositoryOf(testPlace(join(root, folder), where, host), 'write');
    // This git folder only names its work tree after the person has run the command.
    expect(await prefixOf('separate')).toEqual({
      ok: false,
      reason: 'git_failed',
      message: UNKNOWN_WORK_TREE,
    });
    // Reading is allowed where writing is refused, because `isItsOwn` demands a recorded work tree
    // only for "write".
    expect(await gitOf.repositoryOf(testPlace(join(root, 'separate'), where, host), 'read')).toMatchObject({
      ok: true,
    });
    // Takes the command out of the message itself, so the text that the person copies is what gets
    // tested. It must stay at the end of the message.
    const [command] = /git config .*/.exec(UNKNOWN_WORK_TREE)!;
    execFileSync('sh', ['-c', command], { cwd: join(root, 'separate'), env: TEST_ENV });
    // These take different ways through `isItsOwn`: `plain` has its own `.git`, `linked` and
    // `bare/tree` are found in the worktree list, and `separate` and `plain/module` are named in
    // settings.
    for (const folder of ['plain', 'linked', 'separate', 'bare/tree', 'plain/module'])
      expect([folder, await prefixOf(folder)]).toEqual([folder, { ok: true, value: '' }]);
    // Moves the branches into one file first, so that removing `refs/heads` loses none. A
    // repository in this state must still be accepted.
    git(join(root, 'plain'), 'pack-refs', '--all');
    rmSync(join(root, 'plain/.git/refs/heads'), { recursive: true });
    expect(await prefixOf('plain/.github')).toEqual({ ok: true, value: '.github/' });

    // On a disk that ignores the case of letters, `.GIT` also leads to a `.git`.
    cpSync(join(root, 'plain/.git'), join(root, 'upper/.GIT'), { recursive: true });
    // Each folder leads git to a repository that belongs elsewhere. In the last one, `commondir`
    // makes `plain/.git` the shared folder, but its own git folder does not lie in
    // `plain/.git/worktrees`, so it is rejected.
    const received: Record<string, Files> = {
      'a file that names it in capitals': { '.git': 'gitdir: ../upper/.GIT\n' },
      'a file that names it': { '.git': 'gitdir: ../plain/.git\n' },
      // On a disk that ignores the case of letters, these would be the folders themselves.
      ...(!existsSync(join(root, 'PLAIN')) && {
        Plain: { '.git': 'gitdir: ../plain/.git\n' },
        Linked: { '.git': 'gitdir: ../plain/.git/worktrees/linked\n' },
      }),
      'a file that names a worktree': { '.git': 'gitdir: ../plain/.git/worktrees/linked\n' },
      'a file that names the worktree of a bare one': { '.git': 'gitdir: ../bare/worktrees/tree\n' },
      'a file that names one with its own name': { '.git': 'gitdir: ../kept\n' },
      'a link': { '.git': { linkTo: '../plain/.git' } },
      'a common folder': { '.git/HEAD': 'ref: refs/heads/main\n', '.git/commondir': '../../plain/.git\n' },
    };
    for (const [name, files] of Object.entries(received)) {
      writeFiles(join(root, name), { mine: '', ...files });
      expect([name, await prefixOf(name)]).toEqual([name, { ok: false, reason: 'not_a_repository' }]);
    }
    expect(git(join(root, 'plain'), 'status', '--porcelain')).toBe('');
  });

  it('writes nothing through a link among the files of a received git folder', async () => {
    const root = temporaryFolder({ a: '', '.husky/x': '' });
    commitFolder(root);
    const use = (how: 'read' | 'write') => gitOf.repositoryOf(testPlace(root, where, host), how);
    const link = (path: string, linkTo: string) => {
      // A link cannot be created where something already exists, and `force` accepts that some of
      // these paths do not.
      rmSync(join(root, '.git', path), { recursive: true, force: true });
      writeFiles(root, { [`.git/${path}`]: { linkTo } });
    };
    // These are common, and git does not write through them.
    link('hooks', '../.husky');
    link('refs/remotes/origin/HEAD', 'main');
    expect(await use('write')).toEqual({ ok: true, value: '' });
    // `node_modules` is a valid part of a branch name, so the search for links must not skip such
    // a folder.
    for (const path of ['logs/HEAD', 'COMMIT_EDITMSG', 'refs/heads/node_modules/deep', 'index']) {
      link(path, `${temporaryFolder({ file: '' })}/file`);
      expect([path, await use('write')]).toEqual([
        path,
        { ok: false, reason: 'git_failed', message: linkOutsideMessage(path) },
      ]);
      // Otherwise the next round could report this link instead of its own.
      rmSync(join(root, '.git', path));
    }

    // Node cannot list this folder by its name, but git can write to the files in it.
    const misread = Buffer.concat([Buffer.from(join(root, '.git/logs/refs/')), Buffer.from([0xff])]);
    mkdirSync(misread);
    symlinkSync('/dev/null', Buffer.concat([misread, Buffer.from('/main')]));
    expect(await use('write')).toMatchObject({ ok: false, reason: 'git_failed' });
    rmSync(misread, { recursive: true });

    // Here the folder itself is the link, and it leads to the branches of another valid
    // repository.
    link('refs', join(commitFolder(temporaryFolder()), '.git/refs'));
    expect(await use('write')).toEqual({
      ok: false,
      reason: 'git_failed',
      message: linkOutsideMessage('refs'),
    });
  });
});
