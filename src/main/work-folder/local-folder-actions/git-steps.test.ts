/*
 * Drives the git actions of a work folder (branches, switch, commit, push and pull request
 * address) against real git in temporary folders. A test brings a repository into some state with
 * plain git commands, calls an action, and compares the unwrapped value or the whole refusal. Bare
 * repositories in other temporary folders receive the pushes. The order within a test matters,
 * because a step starts from the branch, commits and settings that the earlier ones left behind.
 */
import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { COMMITS_ON_NO_BRANCH } from '../git/commits-on-no-branch';
import { temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { commitFolder, createTestHost, git, removeObject } from '../testing/test-host';
import { actionsOf, repositoryOf, refusal, valueOf } from '../testing/folder-actions';

/**
 * Compares the reason exactly but the message only by a part of it, so the rest of the wording may
 * change without breaking a test.
 */
const refusedWith = (words: string) => ({
  ...refusal('git_failed'),
  message: expect.stringContaining(words),
});

describe("the person's steps", () => {
  it('create and switch branches, even one with the same name as a tag', async () => {
    const folder = repositoryOf({});
    const actions = actionsOf();
    // With this tag, the short name V1 can mean two things. The switch below has to land on the
    // branch, which shows in detachedAt being null.
    git(folder.path, 'tag', 'V1');
    // Makes a remote-tracking ref without a local branch. The list of branches must leave it out,
    // and a switch to it must be refused instead of creating a branch.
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
    // Git allows no space in a branch name, and would take --detach for an option instead of a
    // name.
    for (const name of [' ', 'a b', '--detach'])
      expect(await actions.makeBranch(folder, name)).toEqual(refusal('bad_branch_name'));

    // Without a current branch, the list gives the short hash of HEAD instead, and a push has no
    // branch name to use. Going back to main is allowed, since HEAD holds no commit that main
    // lacks.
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
    // Emptying the ignore file lets the commit take in .env. Later, one branch tracks this file
    // while main ignores it.
    writeFiles(path, { '.gitignore': '', '.env': 'theirs' });
    await valueOf(actions.commitAll(folder, 'x'));
    // The new commit can be reached from HEAD alone, so leaving it now would leave it on no
    // branch.
    expect(await actions.switchBranch(folder, 'main')).toEqual({
      ...refusal('git_failed'),
      message: COMMITS_ON_NO_BRANCH,
    });
    await valueOf(actions.makeBranch(folder, 'kept'));
    await valueOf(actions.switchBranch(folder, 'main'));

    // The switch to main removed the tracked .env and brought the ignore rule back, so this one is
    // an ignored file. By default, git overwrites ignored files during a switch without asking,
    // which would lose the text.
    writeFiles(path, { '.env': 'secret' });
    expect(await actions.switchBranch(folder, 'kept')).toMatchObject(refusal('git_failed'));
    expect(readFileSync(join(path, '.env'), 'utf8')).toBe('secret');
  });

  it('say which files a switch could not write, and go back if that replaces nothing', async () => {
    const folder = repositoryOf({ a: 'damaged', b: 'main', gone: '' });
    const { path } = folder;
    const actions = actionsOf();
    const message = (words: string) => ({
      ...refusal('git_failed'),
      message: expect.stringContaining(words),
    });
    git(path, 'switch', '-c', 'other');
    writeFiles(path, { a: 'other', b: 'other' });
    commitFolder(path);
    // Takes away the content of a as main has it, so git cannot write that file when it switches
    // there, though it can write b.
    removeObject(path, 'main:a');
    // An untracked file and a deletion that is not committed: going back to the first branch must
    // keep both.
    writeFiles(path, { new: '' });
    rmSync(join(path, 'gone'));
    expect(await actions.switchBranch(folder, 'main')).toEqual(message('留在原本的分支：a\n'));
    // Git prints a space before the D of an unstaged deletion. It is missing here because the
    // helper trims the output.
    expect([git(path, 'branch', '--show-current'), git(path, 'status', '--porcelain')]).toEqual([
      'other',
      'D gone\n?? new',
    ]);

    // A filter that fails stops the switch in its middle.
    git(path, 'config', 'filter.mine.smudge', 'false');
    // The clean command works, so git can still compare b. The smudge command, which git runs when
    // it writes the file, is the one that fails.
    git(path, 'config', 'filter.mine.clean', 'cat');
    // Without this setting, git would write the unfiltered content after a failed filter and
    // finish the switch.
    git(path, 'config', 'filter.mine.required', 'true');
    writeFiles(path, { '.git/info/attributes': 'b filter=mine' });
    expect(await actions.switchBranch(folder, 'main')).toEqual(message('請先用 git restore'));
  });

  it('push a branch, and only offer its pull request afterwards', async () => {
    const folder = repositoryOf({});
    const remote = temporaryFolder();
    const actions = actionsOf();
    git(remote, 'init', '--bare');
    git(folder.path, 'switch', '-c', 'fix/#1');
    expect([await actions.push(folder), await actions.pullRequestAddress(folder)]).toEqual(
      Array(2).fill(refusal('no_remote')),
    );
    git(folder.path, 'remote', 'add', 'origin', remote);
    // The address of origin is examined before the state of the branch, so a remote in a local
    // folder gives this reason although nothing has been pushed yet.
    expect(await actions.pullRequestAddress(folder)).toEqual(refusal('not_github'));
    // The fetch address decides whether the repository is on GitHub, while the separate push
    // address sends the commits to the temporary folder. So the test needs no network.
    git(folder.path, 'remote', 'set-url', 'origin', 'git@github.com:acme/shop.git');
    git(folder.path, 'remote', 'set-url', '--push', 'origin', remote);
    expect(await actions.pullRequestAddress(folder)).toEqual(refusal('no_upstream'));

    expect(await valueOf(actions.push(folder))).toBe('origin/fix/#1');
    // Puts HEAD one commit ahead of the recorded remote branch. The count is then 1 instead of 0,
    // and the address is withheld until the next push.
    commitFolder(folder.path);
    expect(await actions.pullRequestAddress(folder)).toEqual(refusal('unpushed_commits'));
    expect(await valueOf(actions.push(folder))).toBe('origin/fix/#1');
    expect(git(remote, 'rev-parse', 'fix/#1')).toBe(git(folder.path, 'rev-parse', 'HEAD'));
    // The slash and the number sign are encoded. A bare number sign would start the fragment and
    // cut the branch name off.
    expect(await valueOf(actions.pullRequestAddress(folder))).toBe(
      'https://github.com/acme/shop/compare/fix%2F%231?expand=1',
    );
  });

  it('push a branch under its own name, even if it was created from another one or in a clone of a single branch', async () => {
    const remote = temporaryFolder();
    git(remote, 'clone', '--bare', repositoryOf({}).path, '.');
    const folder = { path: temporaryFolder() };
    const actions = actionsOf();
    git(folder.path, 'clone', '--depth=1', `file://${remote}`, '.');
    git(folder.path, 'remote', 'set-url', 'origin', 'https://github.com/acme/shop');
    git(folder.path, 'remote', 'set-url', '--push', 'origin', remote);
    // The upstream of new is origin/main, whose name differs, so a plain push would fail and the
    // action has to name its target itself.
    git(folder.path, 'switch', '--create', 'new', '--track', 'origin/main');
    expect(await actions.pullRequestAddress(folder)).toEqual(refusal('no_upstream'));
    // The second round checks that the recorded remote branch moves along. If it stayed at the
    // first commit, the address would be refused with unpushed_commits.
    for (const _ of ['first', 'second']) {
      commitFolder(folder.path);
      expect(await valueOf(actions.push(folder))).toBe('origin/new');
      expect(await valueOf(actions.pullRequestAddress(folder))).toContain('/compare/new?');
    }
    // Both commits arrived on new, and main did not move with them.
    expect(git(remote, 'rev-list', '--count', 'main..new')).toBe('2');
  });

  it("push to the person's fork if their settings say so, and offer a pull request from there", async () => {
    const folder = repositoryOf({});
    const actions = actionsOf();
    // Fetches from a GitHub address but pushes to a bare temporary repository, whose path it
    // returns so that the commits there can be counted.
    const addRemote = (name: string, address: string) => {
      const remote = temporaryFolder();
      git(remote, 'init', '--bare');
      git(folder.path, 'remote', 'add', name, address);
      git(folder.path, 'remote', 'set-url', '--push', name, remote);
      return remote;
    };
    const origin = addRemote('origin', 'https://github.com/acme/shop');
    const fork = addRemote('mine', 'https://github.com/lin/shop');
    await valueOf(actions.push(folder));
    // For main, git now reports mine as the push remote and origin as the upstream remote. Because
    // they differ, the target becomes refs/remotes/mine/main.
    git(folder.path, 'config', 'remote.pushDefault', 'mine');
    for (const branch of ['main', 'new']) {
      if (branch !== 'main') await valueOf(actions.makeBranch(folder, branch));
      commitFolder(folder.path);
      expect(await valueOf(actions.push(folder))).toBe(`mine/${branch}`);
      // The page belongs to the repository of origin, and the owner of the fork stands before the
      // branch, as in lin:new.
      expect(await valueOf(actions.pullRequestAddress(folder))).toBe(
        `https://github.com/acme/shop/compare/lin:${branch}?expand=1`,
      );
    }
    // Origin has the commit of the first push alone. The fork has that one and the two from the
    // loop, which makes 3.
    expect([origin, fork].map((remote) => git(remote, 'rev-list', '--count', '--all'))).toEqual(['1', '3']);

    git(folder.path, 'config', 'remote.pushDefault', 'origin');
    expect(await valueOf(actions.push(folder))).toBe('origin/new');
  });

  it("explain git's usual refusals of a first commit and of a push in plain words", async () => {
    const remote = temporaryFolder();
    git(remote, 'init', '--bare', '--initial-branch=main');
    const folder = { path: temporaryFolder() };
    const { path } = folder;
    git(path, 'clone', remote, '.');
    // The clone of an empty repository has no commit, so main is no more than the name that HEAD
    // holds, and there is nothing to push.
    git(path, 'switch', '--create', 'main');
    const env = { GIT_AUTHOR_NAME: '', GIT_COMMITTER_NAME: '' };
    const [actions, nobody] = [actionsOf(), actionsOf({ host: createTestHost({ env }) })];
    expect(await actions.push(folder)).toEqual(refusedWith('這個分支還沒有任何 commit'));
    writeFiles(path, { a: 'old' });
    expect(await nobody.commitAll(folder, 'x')).toEqual(refusedWith('你的名字和信箱'));
    await valueOf(actions.commitAll(folder, 'x'));
    await valueOf(actions.push(folder));
    // Git treats branch names like paths: while main exists, it cannot also be the folder of
    // main/new.
    expect(await actions.makeBranch(folder, 'main/new')).toEqual(refusedWith('已有的分支「main」'));

    // Replaces the commit that was already pushed, so the remote branch is no longer an ancestor
    // of the local one.
    git(path, 'commit', '--amend', '-m', 'another');
    expect(await actions.push(folder)).toEqual(refusedWith('請先在終端機用 git pull 取回'));
    writeFiles(remote, { 'hooks/pre-receive': '#!/bin/sh\necho 主分支受保護; exit 1' });
    // A push of main would already fail because of the amended commit. A new branch gets as far as
    // the hook, whose words must appear without the prefix that git puts before remote output.
    git(path, 'switch', '--create', 'other');
    expect(await actions.push(folder)).toEqual(refusedWith('遠端拒絕了這次 Push：\n主分支受保護'));
    // Nothing normally listens on this port of the computer itself, so the connection fails at
    // once and without a network.
    git(path, 'remote', 'set-url', 'origin', 'http://127.0.0.1:1/a');
    expect(await actions.push(folder)).toEqual(refusedWith('連不到遠端的伺服器'));
  });

  it("explain git's usual refusals of a switch and of a commit, and show others without git's advice", async () => {
    const folder = repositoryOf({ a: 'old' });
    const { path } = folder;
    const actions = actionsOf();
    git(path, 'switch', '--create', 'other');
    writeFiles(path, { a: 'new', 新檔: '' });
    await valueOf(actions.commitAll(folder, 'y'));
    writeFiles(path, { a: 'newer' });
    expect(await actions.switchBranch(folder, 'main')).toEqual(refusedWith('請先 Commit：\na'));
    // Drops the uncommitted text, which would also stop the plain switch on the next line.
    git(path, 'checkout', 'a');
    git(path, 'switch', 'main');
    // The file is untracked on main but tracked on other, so the switch would have to replace it.
    writeFiles(path, { 新檔: 'mine' });
    expect(await actions.switchBranch(folder, 'other')).toEqual(refusedWith('移走或改名：\n新檔'));
    // Git creates this file while it writes the index, and gives up if it already exists, as when
    // another git is at work.
    writeFiles(path, { '.git/index.lock': '' });
    expect(await actions.commitAll(folder, 'z')).toEqual(refusedWith('.git/index.lock'));
    rmSync(join(path, '.git/index.lock'));
    const hook = '#!/bin/sh\necho "hint: read the rules" >&2; echo "too long" >&2; exit 1';
    writeFiles(path, { '.git/hooks/pre-commit': hook });
    // The whole message is compared: the line that starts with hint: is gone, and the other line
    // of the hook stays.
    expect(await actions.commitAll(folder, 'z')).toEqual({ ...refusal('git_failed'), message: 'too long' });
  });
});
