import { join } from 'node:path';
import { expect, it } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { CANCELLED, done, failed, refused } from '../../signed-requests/request-answers';
import { temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { commitFolder, createTestHost, git, pidsIn } from '../testing/test-host';
import { ask, BOTH_PLACES, testPlace, type Where } from '../testing/test-place';
import { COMMITS_ON_NO_BRANCH } from './commits-on-no-branch';
import { createMakeBranch } from './make-branch';

function open(where?: Where) {
  const root = commitFolder(temporaryFolder({ 'app/a': '' }));
  const timers = createHandTimers();
  const host = createTestHost({ timers });
  const make = (name = 'chat', folder = 'app', signal?: AbortSignal) =>
    ask(createMakeBranch({ host }), testPlace(join(root, folder), where, host), { name }, signal);
  const run = (...commands: string[]) => commands.map((command) => git(root, ...command.split(' '))).at(-1);
  return { root, timers, make, run };
}

it.each(BOTH_PLACES)(
  'branches from the default branch, not from where the folder stands, %s',
  async (where) => {
    const { make, run } = open(where);
    const main = run('rev-parse main');
    // Another worktree in the folder is no change.
    run('worktree add -b elsewhere app/tree', 'switch -c other', 'commit --allow-empty -m more', 'tag main');
    expect(await make()).toEqual(done({ branch: 'chat', base: 'main' }));
    expect([run('branch --show-current'), run('rev-parse HEAD')]).toEqual(['chat', main]);
  },
);

it.each([
  ['trunk', ['branch trunk', 'symbolic-ref refs/remotes/origin/HEAD refs/remotes/origin/trunk']],
  ['origin/main', ['remote add origin x', 'update-ref refs/remotes/origin/main main', 'branch -m master']],
  ['master', ['branch -m master']],
])('takes %s as the base, and sets no upstream', async (base, commands) => {
  const { make, run } = open();
  run(...commands);
  expect(await make()).toEqual(done({ branch: 'chat', base }));
  expect(run('for-each-ref --format=%(upstream) refs/heads/chat')).toBe('');
});

it('refuses what it must, and leaves the repository as it was', async () => {
  const { make, run, root } = open();
  run('switch -c here');
  writeFiles(root, { 'new/b': '' });
  expect(await make()).toEqual(refused('uncommitted_changes'));
  commitFolder(root);
  run('switch --detach', 'commit --allow-empty -m more');
  expect(await make()).toEqual(failed('git_failed', { message: COMMITS_ON_NO_BRANCH }));
  run('switch here');
  expect(await make('chat', 'new')).toEqual(refused('folder_not_on_default_branch'));
  for (const name of ['a b', '@{-1}', 'main/below'])
    expect(await make(name)).toEqual(refused('bad_branch_name'));
  expect(await make('-D')).toEqual(failed('bad_arguments'));
  expect(await make('main')).toEqual(refused('branch_exists'));
  expect(await make('chat', '..')).toEqual(refused('not_a_repository'));
  run('branch -D main');
  expect(await make()).toEqual(refused('no_default_branch'));
  expect(run('branch')).toBe('* here');
});

it("fails with git's words when the switch does", async () => {
  const { make, root } = open();
  writeFiles(root, { '.git/refs/heads/chat.lock': '' });
  expect(await make()).toEqual(failed('git_failed', { message: expect.stringContaining('chat.lock') }));
});

it('is done although a hook fails after the switch', async () => {
  const { make, root } = open();
  writeFiles(root, { '.git/hooks/post-checkout': '#!/bin/sh\nexit 1' });
  expect(await make()).toEqual(done({ branch: 'chat', base: 'main' }));
});

it('switches nothing once it is cancelled or out of time', async () => {
  const { make, run, root, timers } = open();
  const stop = new AbortController();
  const cancelled = make('chat', 'app', stop.signal);
  stop.abort();
  expect(await cancelled).toEqual(CANCELLED);

  // The filter holds `git status` up until the test ends.
  const marks = temporaryFolder();
  run('update-index --cacheinfo 100644,e69de29bb2d1d6434b8b29ae775ad8c2e48c5391,app/a');
  writeFiles(root, { '.git/info/attributes': '* filter=slow' });
  git(
    root,
    'config',
    'filter.slow.clean',
    `echo $$ > ${marks}/pids; while [ -e ${marks}/pids ]; do sleep 0.02; done`,
  );
  const late = make();
  await pidsIn(marks);
  await timers.pass(50_000);
  expect([await late, run('branch')]).toEqual([failed('timed_out'), '* main']);
});
