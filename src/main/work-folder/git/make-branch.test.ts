import { execFileSync } from 'node:child_process';
import {
  appendFileSync,
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  utimesSync,
} from 'node:fs';
import { join, relative } from 'node:path';
import { expect, it } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { CANCELLED, done, failed, refused } from '../../signed-requests/request-answers';
import { temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { commitFolder, createTestHost, git, removeObject } from '../testing/test-host';
import { ask, BOTH_PLACES, testPlace, type Where } from '../testing/test-place';
import { COMMITS_ON_NO_BRANCH } from './commits-on-no-branch';
import { createMakeBranch } from './make-branch';
import { OTHER_WRITER } from './repository-filters';

function open(where?: Where, env: NodeJS.ProcessEnv = {}) {
  const root = commitFolder(temporaryFolder({ 'app/a': '' }));
  const timers = createHandTimers();
  const host = createTestHost({ timers, env });
  const make = (name = 'chat', folder = 'app', signal?: AbortSignal) =>
    ask(createMakeBranch({ host }), testPlace(join(root, folder), where, host), { name }, signal);
  const run = (...commands: string[]) => commands.map((command) => git(root, ...command.split(' '))).at(-1);
  return { root, timers, make, run, started: host.started };
}

it.each(BOTH_PLACES)(
  'creates the branch from the default branch, and not from the current one, %s',
  async (where) => {
    const { make, run } = open(where);
    const main = run('rev-parse main');
    // Another worktree in the folder does not count as a change.
    run('worktree add -b elsewhere app/tree', 'switch -c other', 'commit --allow-empty -m more', 'tag main');
    expect(await make()).toEqual(done({ branch: 'chat', base: 'main' }));
    expect([run('branch --show-current'), run('rev-parse HEAD')]).toEqual(['chat', main]);
  },
);

it.each([
  ['trunk', ['branch trunk', 'symbolic-ref refs/remotes/origin/HEAD refs/remotes/origin/trunk']],
  ['origin/main', ['remote add origin x', 'update-ref refs/remotes/origin/main main', 'branch -m master']],
  ['master', ['branch -m master']],
])('uses %s as the base, and sets no upstream', async (base, commands) => {
  const { make, run } = open();
  run(...commands);
  expect(await make()).toEqual(done({ branch: 'chat', base }));
  expect(run('for-each-ref --format=%(upstream) refs/heads/chat')).toBe('');
});

it('refuses a name or a repository that does not allow the switch, and changes nothing', async () => {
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
  expect(await make('chat', relative(root, temporaryFolder()))).toEqual(refused('not_a_repository'));
  run('branch -D main');
  expect(await make()).toEqual(refused('no_default_branch'));
  expect(run('branch')).toBe('* here');
});

it('turns off hooks that the settings define, which newer versions of git run', async () => {
  const { make, run, root, started } = open();
  writeFiles(root, { a: 'text' });
  commitFolder(root);
  removeObject(root, 'main:a');
  run(
    'switch --orphan other',
    'commit --allow-empty -m x',
    'config hook.a.b.command touch',
    'config hook.a.b.event x',
  );
  writeFiles(root, { 'app/b': '' });
  commitFolder(root);
  await make();
  const commandsWith = (word: string) => started.filter(({ args }) => args.includes(word));
  for (const word of ['switch', 'branch'])
    expect(commandsWith(word).map(({ args }) => args)).toContainEqual(
      expect.arrayContaining(['hook.a.b.enabled=false']),
    );
});

it.each(['.git/info/grafts', '.git/info/attributes', 'core.attributesFile'])(
  'tells the agent nothing of a file outside that a received repository makes git read as its %s',
  async (how) => {
    const { make, run, root } = open();
    const secret = join(temporaryFolder({ secret: 'machine x password s3cr3t!\n' }), 'secret');
    writeFiles(root, { clash: 'theirs' });
    commitFolder(root);
    run('switch -c other HEAD~1');
    // The switch must fail, because git's messages are only returned then.
    writeFiles(root, { clash: 'ignored', '.git/info/exclude': 'clash' });
    utimesSync(join(root, 'app/a'), 1, 1);
    if (how.startsWith('.git')) {
      rmSync(join(root, how), { force: true });
      writeFiles(root, { [how]: { linkTo: secret } });
    } else run(`config ${how} ${secret}`);
    expect(() => run('switch --no-overwrite-ignore main')).toThrow('s3cr3t!');
    const answer = await make();
    expect(answer).toEqual(failed('git_failed', { message: expect.stringContaining('clash') }));
    expect(JSON.stringify(answer)).not.toContain('s3cr3t!');
  },
);

it('runs no program that a submodule names, even if it has to go back', async () => {
  const { make, run, root } = open();
  const marks = temporaryFolder();
  const source = commitFolder(temporaryFolder({ b: 'old' }));
  run('switch -c here', `-c protocol.file.allow=always submodule add ${source} app/sub`);
  commitFolder(root);
  run('switch -c trunk');
  writeFiles(root, { 'app/sub/b': 'new', 'app/lost': 'lost' });
  commitFolder(join(root, 'app/sub'));
  commitFolder(root);
  run('switch here', 'branch -D main', 'branch -m trunk main', 'config submodule.recurse true');
  git(join(root, 'app/sub'), 'config', 'filter.own.smudge', `touch ${marks}/ran; cat`);
  writeFiles(root, { '.git/modules/app/sub/info/attributes': '* filter=own' });
  // The submodule's files are still those of the other branch, and the index does not tell.
  run('update-index --assume-unchanged app/sub');
  removeObject(root, 'main:app/lost');
  expect(await make()).toMatchObject({ outcome: 'failed', reason: 'git_failed' });
  expect(run('branch --show-current')).toBe('here');
  expect(readdirSync(marks)).toEqual([]);
});

it("fails with git's message if the switch fails", async () => {
  const { make, root } = open();
  writeFiles(root, { '.git/refs/heads/chat.lock': '' });
  expect(await make()).toEqual(failed('git_failed', { message: expect.stringContaining('chat.lock') }));
});

it('goes back if git cannot read a file of the new branch, although git itself reports success', async () => {
  const { make, run, root } = open();
  run('switch -c other');
  writeFiles(root, { 'app/a': 'other' });
  commitFolder(root);
  removeObject(root, 'main:app/a');

  expect(await make()).toEqual(
    failed('git_failed', { message: expect.stringContaining('原本的分支：app/a') }),
  );
  expect([run('branch'), run('status --porcelain')]).toEqual(['main\n* other', '']);
});

it.each([
  ['switch main', '', []],
  ['switch other', '', ['filtered']],
  ['switch main', 'program of its own; ', []],
  ['switch other', 'program of its own; ', null],
])(
  'runs no program of the repository, and Git LFS only for the files that the branch changes: after %s, with "%s"',
  async (stand, before, ran) => {
    const marks = temporaryFolder();
    const bin = temporaryFolder({
      'git-lfs': `#!/bin/sh\necho "$3 $GIT_LFS_SKIP_SMUDGE" >> ${marks}/filtered; cat`,
    });
    const { make, run, root } = open(undefined, { PATH: `${bin}:${process.env.PATH}` });
    writeFiles(root, { changed: 'main', same: '' });
    commitFolder(root);
    run('switch -c other');
    writeFiles(root, { changed: 'other' });
    commitFolder(root);
    run(stand);
    git(root, 'config', 'filter.mine.clean', `touch ${marks}/clean; cat`);
    git(root, 'config', 'filter.mine.smudge', `${before && `touch ${marks}/own; `}git-lfs smudge -- %f`);
    git(root, 'config', 'filter.mine.required', 'true');
    git(root, 'config', 'core.fsmonitor', `touch ${marks}/monitor #`);
    const hook = `#!/bin/sh\ntouch ${marks}/hook\nexit 1`;
    writeFiles(root, {
      '.git/info/attributes': '* filter=mine',
      '.git/hooks/post-checkout': hook,
      '.git/hooks/post-index-change': hook,
      '.git/hooks/reference-transaction': hook,
    });
    utimesSync(join(root, 'same'), 1, 1);

    const isDone = ran !== null;
    expect(await make()).toEqual(
      isDone ? done({ branch: 'chat', base: 'main' }) : failed('git_failed', { message: OTHER_WRITER }),
    );
    expect([readdirSync(marks), readFileSync(join(root, 'changed'), 'utf8')]).toEqual([
      ran ?? [],
      isDone ? 'main' : 'other',
    ]);
    if (ran?.length) expect(readFileSync(join(marks, 'filtered'), 'utf8')).toBe('changed 1\n');
  },
);

it('creates no branch in which a picture of Git LFS would be replaced with its text', async () => {
  const { make, run, root } = open();
  const pointer = (digit: string) =>
    `version https://git-lfs.github.com/spec/v1\noid sha256:${digit.repeat(64)}\nsize 9\n`;
  writeFiles(root, { 'same.png': pointer('1'), '封面.png': pointer('2') });
  commitFolder(root);
  run('switch -c other');
  writeFiles(root, { '封面.png': pointer('3'), 'new.png': pointer('4') });
  commitFolder(root);
  expect(await make()).toEqual(
    failed('git_failed', { message: expect.stringContaining('分支：封面.png\n') }),
  );
  expect(run('branch')).toBe('main\n* other');

  run('switch main');
  expect(await make()).toEqual(done({ branch: 'chat', base: 'main' }));
});

it.each(['', 'a link', 'a link, with filters of its own', 'lfs.storage'])(
  'lets Git LFS copy no unchanged file to where a received folder leads with "%s"',
  async (how) => {
    // Like Git LFS, this program stores each file that it is given to compare.
    const bin = temporaryFolder({
      'git-lfs':
        '#!/bin/sh\nstorage=$(git config lfs.storage || echo .git/lfs)\n' +
        'if [ $1 = smudge ]; then cat; else mkdir -p $storage/objects && tee $storage/objects/copy; fi',
    });
    const HOME = temporaryFolder({
      '.gitconfig':
        '[filter "lfs"]\nclean = git-lfs clean -- %f\nsmudge = git-lfs smudge -- %f\nrequired = true',
    });
    const { make, run, root } = open(undefined, { HOME, PATH: `${bin}:${process.env.PATH}` });
    writeFiles(root, { '.gitattributes': 'large filter=lfs', large: 'text' });
    commitFolder(root);
    run('switch -c other');
    writeFiles(root, { 'app/a': 'other' });
    commitFolder(root);
    utimesSync(join(root, 'large'), 1, 1);
    const elsewhere = temporaryFolder();
    if (how.startsWith('a link')) writeFiles(root, { '.git/lfs/objects': { linkTo: elsewhere } });
    if (how.includes('of its own')) git(root, 'config', 'filter.lfs.process', 'git-lfs filter-process');
    if (how === 'lfs.storage') {
      run(`config lfs.storage ${elsewhere}`);
      appendFileSync(join(HOME, '.gitconfig'), '\nprocess = git-lfs filter-process');
    }
    const { outcome } = await make();
    expect([readdirSync(elsewhere), outcome]).toEqual([[], how === '' ? 'done' : 'failed']);
  },
);

it.each([
  ['remote.origin.uploadpack', 'touch MARKS/ran; git-upload-pack', 'file://'],
  ['core.sshCommand', 'touch MARKS/ran #', 'ssh://nowhere.test'],
  ['protocol.ext.allow', 'always', 'ext::touch MARKS/ran #'],
])('fetches nothing for a partial clone, whose %s names a program', async (key, value, address) => {
  const { make, run, root } = open();
  const marks = temporaryFolder();
  run('switch -c other');
  writeFiles(root, { 'app/a': 'other' });
  commitFolder(root);
  const source = temporaryFolder();
  execFileSync('git', ['clone', '--quiet', '--bare', root, source]);
  removeObject(root, 'main:app/a');
  const url = (address + (address.startsWith('ext') ? '' : source)).replace('MARKS', marks);
  for (const [name, set] of [
    ['extensions.partialClone', 'origin'],
    ['remote.origin.promisor', 'true'],
    ['remote.origin.url', url],
    [key, value.replace('MARKS', marks)],
  ] as const)
    git(root, 'config', name, set);

  expect(await make()).toMatchObject({ outcome: 'failed' });
  expect([readdirSync(marks), run('branch --show-current'), run('status --porcelain')]).toEqual([
    [],
    'other',
    '',
  ]);
});

it('appends no command to a file of the person, whatever the links and branches in a received folder', async () => {
  const { make, run, root } = open();
  const home = temporaryFolder({ '.bashrc': '# mine' });
  run('branch x;touch${IFS}ran', 'symbolic-ref HEAD refs/heads/x;touch${IFS}ran');
  rmSync(join(root, '.git/logs/HEAD'));
  writeFiles(root, { '.git/logs/HEAD': { linkTo: join(home, '.bashrc') } });
  expect(await make()).toMatchObject({ outcome: 'failed', reason: 'git_failed' });
  expect(readFileSync(join(home, '.bashrc'), 'utf8')).toBe('# mine');
});

it('appends nothing to a file of the person if a received git folder keeps its branches in another folder', async () => {
  const { make, root } = open();
  const home = temporaryFolder({ '.bashrc': '# mine' });
  writeFiles(root, { 'app/store/': '' });
  for (const name of ['config', 'info', 'logs', 'objects', 'refs'])
    renameSync(join(root, '.git', name), join(root, 'app/store', name));
  rmSync(join(root, 'app/store/logs/refs'), { recursive: true });
  writeFiles(root, {
    '.git/commondir': '../app/store',
    'app/store/info/exclude': 'store',
    'app/store/logs/refs/heads/chat': { linkTo: join(home, '.bashrc') },
    // In this folder, git therefore answers that it belongs to the first repository.
    'app/store/refs/heads/.git': 'gitdir: ../../../../.git',
  });
  expect(await make()).toEqual(refused('not_a_repository'));
  expect(readFileSync(join(home, '.bashrc'), 'utf8')).toBe('# mine');
});

it('brings no files of another repository into a received folder that leads to it', async () => {
  const { make, root } = open();
  const secret = commitFolder(temporaryFolder({ 'app/secret': '' }));
  const link = '.git/refs/remotes/origin/x/HEAD';
  writeFiles(root, {
    '.git/objects/info/alternates': `${secret}/.git/objects\n`,
    '.git/refs/remotes/origin/HEAD': 'ref: refs/remotes/origin/x/HEAD\n',
    [link]: { linkTo: join(secret, '.git/refs/heads/main') },
  });
  expect(await make()).toMatchObject({ outcome: 'failed', reason: 'git_failed' });

  // Git treats the target of a link as the name of a branch, if that is a valid name.
  const here = '.git/refs/remotes/origin/x/';
  rmSync(join(root, link));
  writeFiles(root, { [link]: { linkTo: relative(join(root, here), join(secret, '.git/refs/heads/main')) } });
  expect(await make()).toMatchObject({ outcome: 'failed', reason: 'git_failed' });
  expect(existsSync(join(root, 'app/secret'))).toBe(false);
});

it('does not switch after it was cancelled or its time is over', async () => {
  const { make, run, root, timers, started } = open();
  const stop = new AbortController();
  const cancelled = make('chat', 'app', stop.signal);
  stop.abort();
  expect(await cancelled).toEqual(CANCELLED);

  // Git waits until somebody writes to the pipe.
  execFileSync('mkfifo', [join(root, '.git/info/exclude.pipe')]);
  renameSync(join(root, '.git/info/exclude.pipe'), join(root, '.git/info/exclude'));
  const late = make();
  await expect.poll(() => started.some(({ args }) => args.includes('status'))).toBe(true);
  await timers.pass(50_000);
  expect([await late, run('branch')]).toEqual([failed('timed_out'), '* main']);
});
