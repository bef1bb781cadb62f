/*
 * Runs the folder actions on real git repositories in temporary folders and checks both the answer
 * and what git itself reports afterwards. A case first brings the index, the working files and
 * sometimes a hook into a certain state, then calls `commitAll`, often after `changes`. Many cases
 * open `app` inside a larger repository, because changes outside the opened folder must stay as
 * they are. The order of steps inside a case matters: later expectations build on the index and
 * commits that earlier calls left behind.
 */
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { pathsOfChanges } from '@velmora/core/platform/local-folder-actions';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { type Files, temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { commitFolder, createTestHost, git, pidsIn } from '../testing/test-host';
import { BOTH_PLACES } from '../testing/test-place';
import {
  conflictMarksMessage,
  MERGE_HAS_CHANGES_OUTSIDE,
  binaryConflictMessage,
  innerRepositoriesMessage,
} from './commit-all';
import { trackedOutsideMessage } from './read-changes';
import { actionsOf, repositoryOf, refusal, valueOf } from '../testing/folder-actions';

describe("the person's steps", () => {
  it("commit only the folder's changes, and keep what was staged if a hook refuses them", async () => {
    const { path } = repositoryOf({ 'app/a': '' });
    const folder = { path: join(path, 'app') };
    const actions = actionsOf();
    writeFiles(path, { elsewhere: '' });
    git(path, 'add', 'elsewhere');
    expect(await actions.commitAll(folder, ' ')).toEqual(refusal('empty_message'));
    // A change is staged, but outside `app`. Staged paths are listed for the folder alone, so the
    // list is empty here.
    expect(await actions.commitAll(folder, 'x')).toEqual(refusal('nothing_to_commit'));

    // The index gets "good" and the working file gets "broken since". The commit first stages the
    // newer text, then the hook stops it.
    writeFiles(path, { 'app/new': 'good', '.git/hooks/pre-commit': '#!/bin/sh\necho 格式不對; exit 1' });
    git(path, 'add', 'app/new');
    writeFiles(path, { 'app/new': 'broken since' });
    expect(await actions.commitAll(folder, 'x')).toEqual({ ...refusal('git_failed'), message: '格式不對' });
    // `:app/new` reads the staged content. "good" proves that the index from before `git add` was
    // put back, not just that the commit failed.
    expect(git(path, 'show', ':app/new')).toBe('good');
    rmSync(join(path, '.git/hooks/pre-commit'));
    // The text goes to git as the value of `-m`, so `--amend` stays part of the message and does
    // not change the previous commit. The outer spaces are trimmed.
    const id = await valueOf(actions.commitAll(folder, ' --amend "新增" '));
    expect(git(path, 'show', '--name-only', '--format=%h %s')).toBe(`${id} --amend "新增"\n\napp/new`);
    // Because `elsewhere` is staged outside the folder, the commit is made with a separate index.
    // The real index still has that entry as staged.
    expect(git(path, 'status', '--porcelain')).toBe('A  elsewhere');
  });

  it.each(BOTH_PLACES)(
    'commit nothing if other files would be committed than those shown, %s',
    async (where) => {
      const folder = repositoryOf({ 'app/a': '', b: '' });
      const { path } = folder;
      let late: Files = {};
      const host = createTestHost({
        // Writes the files of `late` when `git add` starts. By then the status has been read and
        // compared with the shown paths, so only the check after staging can notice them.
        spawn(program, args, options) {
          // Stands for a program that runs in the background.
          if (args.includes('add')) writeFiles(path, late);
          return spawn(program, args, options);
        },
      });
      const actions = actionsOf({ where, host });
      writeFiles(path, { 'app/a': '2', new: '' });
      git(path, 'rm', 'b');
      const shown = pathsOfChanges(await valueOf(actions.changes(folder)));
      const before = git(path, 'status', '--porcelain');
      // Three paths have changed: `app/a`, `b` and `new`. Four are passed as shown, so a path that
      // no longer has a change also stops the commit.
      expect(await actions.commitAll(folder, 'x', [...shown, 'gone'])).toEqual(refusal('changes_differ'));
      writeFiles(path, { '.env.local': 'secret' });
      // Now four paths have changed and three were shown. The sets already differ before anything
      // is staged.
      expect(await actions.commitAll(folder, 'x', shown)).toEqual(refusal('changes_differ'));

      rmSync(join(path, '.env.local'));
      // The first comparison passes with three paths on both sides. `app/.env` appears during
      // staging and is then found among the staged paths, which were not all shown.
      late = { 'app/.env': 'secret' };
      expect(await actions.commitAll(folder, 'x', shown)).toEqual(refusal('changes_differ'));
      rmSync(join(path, 'app/.env'));
      late = {};
      // All three refusals must leave the index as it was, including the staged deletion of `b`,
      // and must add no commit to the first one.
      expect([git(path, 'status', '--porcelain'), git(path, 'rev-list', '--count', 'HEAD')]).toEqual([
        before,
        '1',
      ]);
      await valueOf(actions.commitAll(folder, 'x', shown));
      // `b` and `new` are both empty. With rename detection, git could report them as one rename
      // and leave `b` out of the names.
      expect(git(path, 'show', '--name-only', '--no-renames', '--format=').split('\n')).toEqual([
        'app/a',
        'b',
        'new',
      ]);
    },
  );

  it.each(['beside', 'at a whole path', 'in the git folder'])(
    'commit no file %s that the index of a received folder tracks',
    async (where) => {
      const root = temporaryFolder({ secret: 'key', 'received/a': '' });
      const path = join(root, 'received');
      const named = {
        beside: '../secret',
        'at a whole path': join(root, 'secret'),
        'in the git folder': '.git/config',
      }[where]!;
      // Git itself adds no such file, so another name of the same length is replaced.
      const placeholder = '!'.repeat(named.length);
      // An index entry also stores the length of its name and is padded to fit. A name of another
      // length would need more than a plain replacement.
      writeFiles(path, { [placeholder]: '' });
      git(path, 'init');
      git(path, 'add', placeholder);
      rmSync(join(path, placeholder));
      const index = join(path, '.git/index');
      // The last 20 bytes are the SHA-1 checksum of everything before them. It is cut off here and
      // calculated again below, or git would reject the edited index. In latin1 each byte is one
      // character, so the other bytes survive the conversion.
      const entries = readFileSync(index, 'latin1').replace(placeholder, named).slice(0, -20);
      const bytes = Buffer.from(entries, 'latin1');
      writeFileSync(index, Buffer.concat([bytes, createHash('sha1').update(bytes).digest()]));

      const answer = { ...refusal('git_failed'), message: trackedOutsideMessage(named) };
      expect(await actionsOf().changes({ path })).toEqual(answer);
      expect(await actionsOf().commitAll({ path }, 'x')).toEqual(answer);
      // The repository had no commit at the start, so an unresolvable HEAD shows that none was
      // made.
      expect(() => git(path, 'rev-parse', '--verify', 'HEAD')).toThrow();
    },
  );

  it('run a hook that finds the same state as after a commit in the terminal', async () => {
    const folder = repositoryOf({ 'app/a': '' });
    // The hook records which files it sees as staged and then fails. A failed commit leaves HEAD
    // unchanged, so the second commit starts from the same history.
    const found = "git diff --cached --name-only -- '*.js'; git status --short --untracked-files=no";
    writeFiles(folder.path, {
      '程式.js': '',
      '.git/hooks/pre-commit': `#!/bin/sh\n(${found}) >> .git/found; exit 1`,
    });
    expect(await actionsOf().commitAll(folder, 'x')).toMatchObject(refusal('git_failed'));
    // The refused commit restored the index, in which nothing was staged. The files must therefore
    // be added again for the comparison in the terminal.
    git(folder.path, 'add', '-A');
    expect(() => git(folder.path, 'commit', '-m', 'x')).toThrow();
    const lines = readFileSync(join(folder.path, '.git/found'), 'utf8').trim().split('\n');
    expect([lines.length, lines.slice(0, 2)]).toEqual([4, lines.slice(2)]);
  });

  it.each(BOTH_PLACES)('commit files as deleted if they are shown as deleted, %s', async (where) => {
    const { path } = repositoryOf({ 'app/.env': 'old', 'app/a': '', elsewhere: '' });
    const actions = actionsOf({ where });
    const folder = { path: join(path, 'app') };
    const forget = (...names: string[]) => git(folder.path, 'rm', '--cached', ...names);
    const lastCommit = () => git(path, 'show', '--name-status', '--format=');
    forget('.env');
    // The pattern `*` also ignores `.gitignore` itself. `.env` is no longer tracked and now
    // ignored, so its deletion is the one change left, and `git add -A` does not bring the file
    // back with its new content.
    writeFiles(folder.path, { '.gitignore': '*', '.env': 'secret' });
    expect(await valueOf(actions.changes(folder))).toEqual([{ path: '.env', state: 'deleted' }]);
    await valueOf(actions.commitAll(folder, 'x'));
    expect(lastCommit()).toBe('D\tapp/.env');

    // Another folder has a staged change, and this folder has nothing left.
    writeFiles(path, { elsewhere: 'staged' });
    git(path, 'add', 'elsewhere');
    // `a` was the last file of `app` in the index. There is no tree to write for the folder, so
    // the separate index is built without one and the commit just removes the file.
    forget('a');
    await valueOf(actions.commitAll(folder, 'x'));
    expect([lastCommit(), git(path, 'status', '--porcelain')]).toEqual(['D\tapp/a', 'M  elsewhere']);
  });

  it.each(['merge', 'merge --squash', 'cherry-pick', 'rebase', 'stash pop'])(
    'commit no conflict markers after a %s, but conflicts that were resolved by editing',
    async (step) => {
      const folder = repositoryOf({ 'app/a': 'old', b: 'old' });
      const { path } = folder;
      const conflicting = Buffer.from('a46aa4e50a', 'hex');
      git(path, 'switch', '-c', 'theirs');
      writeFiles(path, { 'app/a': conflicting, b: 'theirs' });
      // `stash pop` needs the other version in the stash. The remaining steps take it from a
      // commit on `theirs`.
      if (step === 'stash pop') git(path, 'stash');
      else commitFolder(path);
      git(path, 'switch', 'main');
      writeFiles(path, { 'app/a': 'ours' });
      commitFolder(path);
      // Only `app/a` was changed on both sides and conflicts. `b` was changed on one side, so git
      // takes it over without a conflict.
      expect(() => git(path, ...step.split(' '), ...(step === 'stash pop' ? [] : ['theirs']))).toThrow('git');

      const actions = actionsOf();
      const refused = { ...refusal('git_failed'), message: conflictMarksMessage(['app/a']) };
      expect(await actions.commitAll(folder, 'x')).toEqual(refused);
      // `git add` would have marked the conflict as resolved. `UU` shows that the refusal came
      // before it.
      expect(git(path, 'status', '--porcelain')).toContain('UU app/a');
      // The index still lists the conflict, because nothing is added here. Editing the marks away
      // is enough for `commitAll`.
      writeFiles(path, { 'app/a': 'ours' });
      // From `app`, the staged `b` lies outside. A merge cannot be committed for one folder alone,
      // so it is refused there and then succeeds from the root.
      if (step === 'merge') {
        const answer = await actions.commitAll({ path: join(path, 'app') }, 'x');
        expect(answer).toEqual({ ...refusal('git_failed'), message: MERGE_HAS_CHANGES_OUTSIDE });
      }
      await valueOf(actions.commitAll(folder, 'x'));
      expect([git(path, 'show', 'HEAD:app/a'), git(path, 'show', 'HEAD:b')]).toEqual(['ours', 'theirs']);
      expect(git(path, 'status', '--porcelain')).toBe('');
    },
  );

  it.each(['color.ui=always', 'color.grep=always', 'grep.fullName=true'])(
    "commit no conflict markers with the person's setting %s",
    async (setting) => {
      const { path } = repositoryOf({ 'app/a': 'old' });
      git(path, 'switch', '-c', 'theirs');
      writeFiles(path, { 'app/a': 'theirs' });
      git(commitFolder(path), 'switch', 'main');
      writeFiles(path, { 'app/a': 'ours' });
      expect(() => git(commitFolder(path), 'merge', 'theirs')).toThrow('git');
      git(path, 'config', ...setting.split('='));
      // `commitAll` compares the names from `git grep` with those from `git ls-files`. A coloured
      // name, or `app/a` where `a` is expected, would match none of them, and the marks would go
      // unnoticed.
      const refused = { ...refusal('git_failed'), message: conflictMarksMessage(['a']) };
      expect(await actionsOf().commitAll({ path: join(path, 'app') }, 'x')).toEqual(refused);
    },
  );

  it('refuse a merge that would lose one version of a picture, and a repository whose files would be missing', async () => {
    // The zero byte makes git treat the files as binary, so it writes no conflict marks. The space
    // and the non-ASCII character check that names arrive unquoted.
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
    // `b` now differs from our version and counts as resolved. The other file still has exactly
    // our content, so it alone is named.
    writeFiles(app.path, { b: '\0both' });
    expect(await actions.commitAll(app, 'x')).toEqual(refusedWith(binaryConflictMessage(['圖 一'])));
    // This changes the working file but leaves the conflict in the index. Differing from our
    // version is what lets the next commit pass.
    git(path, 'checkout', '--theirs', 'app/圖 一');
    await valueOf(actions.commitAll(app, 'x'));

    writeFiles(path, { 'app/a': '', 'app/cloned/f': '' });
    commitFolder(join(path, 'app/cloned'));
    expect(await actions.commitAll(app, 'x')).toEqual(refusedWith(innerRepositoriesMessage(['cloned/'])));
    expect(await actions.diffOf(app, 'cloned/')).toEqual(refusal('not_a_file'));
    // An ignored folder no longer appears in the status, so the inner repository stops blocking
    // the commit of `app/a`.
    writeFiles(path, { '.gitignore': 'cloned' });
    await valueOf(actions.commitAll(app, 'x'));
  });

  it('ignore the other worktrees in the folder', async () => {
    const { path } = repositoryOf({ 'app/a': 'old' });
    const folder = { path: join(path, 'app') };
    // `*` is a wildcard in git's path arguments. The worktree is excluded with a literal path, so
    // the name must work as it is written.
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
    // One space after `M` means that the change is not staged, as the leading space of git's
    // output is missing here. A staged change would read `M  app/a`.
    expect(git(join(folder.path, 'trees/另 一*'), 'status', '--porcelain')).toBe('M app/a');
  });

  it.each(BOTH_PLACES)('leave no lock file if a filter exceeds the time limit, %s', async (where) => {
    const marks = temporaryFolder();
    const folder = repositoryOf({});
    // The filter runs inside `git add` and loops as long as its own file exists, so git holds
    // `index.lock` until it is stopped.
    const filter = `echo $$ > ${marks}/pids; while [ -e ${marks}/pids ]; do sleep 0.02; done`;
    git(folder.path, 'config', 'filter.slow.clean', filter);
    writeFiles(folder.path, { a: 'text', '.git/info/attributes': '* filter=slow' });
    const timers = createHandTimers();
    const answer = actionsOf({ where, host: createTestHost({ timers }) }).commitAll(folder, 'x');
    const locks = () => readdirSync(join(folder.path, '.git')).filter((name) => name.endsWith('.lock'));
    await pidsIn(marks);
    // 599 seconds are still within the limit, and one more second reaches 600. The filter must
    // already run before the time is moved.
    await timers.pass(599_000);
    expect(locks()).toContain('index.lock');
    await timers.pass(1_000);
    expect(await answer).toEqual(refusal('timed_out'));
    // The lock may disappear slightly after the answer, so this is polled.
    await expect.poll(locks).toEqual([]);
  });

  it('leave no lock file if the disk is full, so that what was staged cannot be put back', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    onTestFinished(() => warn.mockRestore());
    const folder = repositoryOf({});
    // Stands for a full disk: git stops, and its index cannot be replaced.
    const hook = `#!/bin/sh
      rm .git/index; mkdir -p .git/index/full
      echo 'fatal: unable to write new index file: No space left on device' >&2; exit 1`;
    writeFiles(folder.path, { a: '', '.git/hooks/pre-commit': hook });
    expect(await actionsOf().commitAll(folder, 'x')).toEqual({
      ...refusal('git_failed'),
      message: '磁碟滿了。\n請先清出空間，再試一次。',
    });
    // The failed restore is only logged. The answer still gives the reason why the commit itself
    // failed.
    expect(warn).toHaveBeenCalledOnce();
    expect(readdirSync(join(folder.path, '.git'))).not.toContain('index.lock');
  });
});
