/*
 * Runs the clone and push kinds with real git against a local git server, then checks the answer,
 * the files that remain and the tokens that the server saw. The helper open() prepares a server
 * repository with two commits and an empty Work Folder, and returns clone, push and work bound to
 * both. The server reads a shared state object at each sign-in, so a test can make git hang or
 * change the folder in the middle of a request. The shared tokens list shows whether git got as
 * far as the server. Most push tests call work() first, because a push needs a clone with a
 * branch.
 */
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it, onTestFinished } from 'vitest';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { startGitServer } from '../../../../practice-site/src/github/git-server';
import { CANCELLED, done, failed, failedWith, refused } from '../../signed-requests/request-answers';
import { renameWhenFree } from '../../files/when-free';
import { temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { commitFolder, createTestHost, git, pidsIn } from '../testing/test-host';
import { ask, BOTH_PLACES, resultOf, testPlace, type Where } from '../testing/test-place';
import { shownOutput } from './clone-token';
import { createGitClone } from './git-clone';
import { createGitPush } from './git-push';

const TOKEN = 'ghs_s3cret';
const repository = 'acme/shop';

async function serve() {
  const tokens: (string | null)[] = [];
  // Both fields are read at each sign-in, so a test can still change them after open() has
  // returned.
  const state = { hangs: false, meanwhile: () => {} };
  const server = await startGitServer({
    folder: temporaryFolder(),
    allows({ token }) {
      // This runs before the token is recorded. A test that has seen a token therefore knows that
      // its own step is over.
      state.meanwhile();
      tokens.push(token);
      // The promise never settles, so git waits until the clone is cancelled or its time is over.
      return state.hangs ? new Promise(() => {}) : token === TOKEN;
    },
  });
  onTestFinished(() => server.close());
  return { server, tokens, state };
}

/**
 * The casts widen the defaults, so that a test may pass another place or timers that it moves by
 * hand.
 */
async function open({ where = 'on this computer' as Where, timers = systemTimers as Timers, env = {} } = {}) {
  const { server, tokens, state } = await serve();
  const remote = await server.makeRepository(repository);
  const source = commitFolder(commitFolder(temporaryFolder({ 'README.md': 'hello' })));
  // This push goes straight to the repository and not through the server, so the list of tokens is
  // still empty when a test begins.
  git(source, 'push', remote, 'main');

  const root = temporaryFolder();
  // The place and both kinds share one host, so host.started also has the commands that the kinds
  // start.
  const parts = { host: createTestHost({ timers, env }), base: server.address };
  const place = testPlace(root, where, parts.host);
  const cloneKind = createGitClone(parts);
  // The arguments of a test come last and replace the defaults, for example with an expired token.
  const clone = (args = {}, signal?: AbortSignal) =>
    ask(cloneKind, place, { repository, token: TOKEN, ...args }, signal);
  const push = (args = {}) =>
    ask(createGitPush(parts), place, { repository, token: TOKEN, branch: 'work', ...args });
  /** Makes the Work Folder a clone with an additional commit on the branch "work". */
  function work(...cloneOptions: string[]): void {
    git(root, 'clone', ...cloneOptions, `file://${remote}`, '.');
    git(root, 'remote', 'set-url', 'origin', `${server.address}/${repository}.git`);
    git(root, 'switch', '-c', 'work');
    writeFiles(root, { 'new.txt': 'new' });
    commitFolder(root);
  }
  return { ...parts, root, remote, source, tokens, state, clone, push, work };
}

describe.each(BOTH_PLACES)('%s', (where) => {
  it('clones and pushes with a token that is in no command line and in no file', async () => {
    const { clone, push, root, remote, host, base } = await open({ where });
    expect(await clone()).toEqual(done({ directory: 'shop', output: '' }));
    const folder = join(root, 'shop');
    git(folder, 'switch', '-c', '功能/a');
    commitFolder(folder);
    // Kept from before the push, to show below that the push changes nothing in the settings of
    // the clone.
    const settings = readFileSync(join(folder, '.git/config'), 'utf8');
    expect(await push({ folder: 'shop', branch: '功能/a' })).toEqual(done({ branch: '功能/a', output: '' }));

    expect(git(remote, 'rev-parse', '功能/a')).toBe(git(folder, 'rev-parse', 'HEAD'));
    expect(git(folder, 'remote', 'get-url', 'origin')).toBe(`${base}/acme/shop.git`);
    expect(readFileSync(join(folder, '.git/config'), 'utf8')).toBe(settings);
    const visible = settings + host.started.flatMap(({ args }) => args).join(' ');
    // shownOutput replaces the token, plain or in base64, with asterisks. Text that comes back
    // unchanged contains neither form.
    expect(shownOutput(visible, TOKEN)).toBe(visible);
    // The push works with a git directory of its own, named in its environment, which must be gone
    // once the push has ended.
    const scratch = host.started.find(({ args }) => args.includes('push'))!.options.env!.GIT_DIR!;
    expect(existsSync(scratch)).toBe(false);
  });

  it("the repository's settings cannot be used to read the token", async () => {
    const { push, work, root, remote, base } = await open({ where });
    // A second server, to which the settings below try to lead git. A token sent there would
    // appear in its own list.
    const thief = await serve();
    work();
    const markers = temporaryFolder();
    // Each run would write its environment, which may hold the token, to a file named after its
    // process id. An empty folder therefore proves that none of these programs ran.
    const steal = `#!/bin/sh\nenv > ${markers}/$$`;
    writeFiles(root, { steal, '.git/hooks/pre-push': steal, '.git/hooks/reference-transaction': steal });
    for (const name of ['credential.helper', 'core.askPass', 'core.fsmonitor'])
      git(root, 'config', name, `${root}/steal`);
    // One setting rewrites the address for pushes only, the other sends the requests through the
    // second server.
    git(root, 'config', `url.${thief.server.address}.pushInsteadOf`, base);
    git(root, 'config', 'http.proxy', thief.server.address);

    // The rejected token comes first, because git turns to credential helpers and askPass when a
    // server demands a sign-in. The valid token then shows that the same settings do not stop a
    // push.
    expect(await push({ token: 'expired' })).toMatchObject({ outcome: 'failed', reason: 'git_failed' });
    await resultOf(push());
    expect([readdirSync(markers), thief.tokens]).toEqual([[], []]);
    expect(git(remote, 'rev-parse', 'work')).toBe(git(root, 'rev-parse', 'work'));
  });

  it('deletes a cancelled clone, so that the next try works', async () => {
    const { clone, root, state, tokens } = await open({ where });
    state.hangs = true;
    const stop = new AbortController();
    const answer = clone({ directory: '.' }, stop.signal);
    // A recorded token means that git is waiting for the server. An earlier abort could end the
    // request before git had even started.
    await expect.poll(() => tokens).toHaveLength(1);
    stop.abort();
    // The elements are evaluated in order, so the folder is listed only after the clone has
    // answered.
    expect([await answer, readdirSync(root)]).toEqual([CANCELLED, []]);
    state.hangs = false;
    await resultOf(clone({ directory: '.' }));
    expect(readdirSync(root)).toEqual(['.git', 'README.md']);
    // An empty status means that the index agrees with the files at their final place.
    expect(git(root, 'status', '--porcelain')).toBe('');
  });

  // In the third row the folder is still empty when the clone starts. The person's README.md
  // appears later and collides with the one from the repository, so the clone has to give way.
  it.each([
    { clone: 'is cancelled', hangs: true, answer: CANCELLED },
    { clone: 'fails', token: 'expired', answer: { reason: 'git_failed' } },
    { clone: 'contains a file of the same name', mine: 'README.md', answer: refused('directory_exists') },
    { clone: 'succeeds', answer: { outcome: 'done' }, cloned: ['.git', 'README.md'] },
  ])(
    'keeps a file that the person puts into the Work Folder during a clone that $clone',
    async ({ hangs = false, token = TOKEN, mine = 'notes', answer, cloned = [] }) => {
      const { clone, root, state } = await open({ where });
      const stop = new AbortController();
      state.hangs = hangs;
      // This may run for several requests of one clone, and then writes the same content again.
      // The abort comes after the write, so the file is already there when the cancelled clone
      // cleans up.
      state.meanwhile = () => {
        writeFiles(root, { [mine]: 'mine' });
        if (hangs) stop.abort();
      };
      expect(await clone({ directory: '.', token }, stop.signal)).toMatchObject(answer);
      // The order is that of the sorted names: "notes" follows "README.md" because capitals come
      // first. If nothing was cloned, not even .git may remain.
      expect(readdirSync(root)).toEqual([...cloned, mine]);
      expect(readFileSync(join(root, mine), 'utf8')).toBe('mine');
    },
  );
});

describe('a clone', () => {
  it('only uses a place where nothing exists', async () => {
    const { clone, root, tokens } = await open();
    // The target of the link does not exist. A check that only asked whether something is there
    // would take "out" for a free place.
    writeFiles(root, { 'empty/': '', out: { linkTo: join(temporaryFolder(), 'not-yet') } });
    // The root is refused here because it now has entries, while other tests clone into it when it
    // is empty. A folder below it is refused even if empty. The odd spellings are names that some
    // file systems treat as .git: they ignore letter case, trailing dots and spaces or invisible
    // characters, or read the rest as a stream name.
    for (const [directory, reason] of Object.entries({
      '.': 'directory_exists',
      empty: 'directory_exists',
      '.Git/x': 'git_folder',
      '.git. ./hooks': 'git_folder',
      '.git::$INDEX_ALLOCATION': 'git_folder',
      '.g\u200Cit': 'git_folder',
      out: 'outside_folder',
    })) {
      expect(await clone({ directory })).toEqual(refused(reason));
    }
    for (const wrong of [
      { repository: '../x' },
      { repository: 'a/..' },
      { repository: '-a/b' },
      { token: 'a\nb' },
    ]) {
      expect(await clone(wrong)).toEqual(failed('bad_arguments'));
    }
    // Every refusal above came before git signed in anywhere.
    expect(tokens).toEqual([]);
    // Both clones want the folder "shop" and exactly one may get it. Which one is open, hence the
    // sorting.
    expect((await Promise.all([clone(), clone()])).map(({ outcome }) => outcome).sort()).toEqual([
      'done',
      'refused',
    ]);
    expect(await clone()).toEqual(refused('directory_exists'));
  });

  it('leaves nothing if an entry cannot be moved, and the next try works', async () => {
    const { root, host, base, clone } = await open();
    // Only the move of README.md fails, the others are real. An entry that was moved before it,
    // such as .git, must be removed again for the root to be empty.
    const rename: typeof renameWhenFree = (from, to, options) =>
      String(to).endsWith('README.md')
        ? Promise.reject(new Error('EPERM'))
        : renameWhenFree(from, to, options);
    const place = testPlace(root, 'on this computer', host);
    const args = { repository, token: TOKEN, directory: '.' };
    const answer = await ask(createGitClone({ host, base, rename }), place, args);
    expect([answer, readdirSync(root)]).toEqual([failedWith(new Error('EPERM')), []]);
    // This clone uses the real rename, and would be refused if the failed one had left an entry.
    await resultOf(clone({ directory: '.' }));
  });

  it.each(['before git starts', 'during the clone'])(
    'neither writes nor deletes anything outside if a folder on the way becomes a link %s',
    async (when) => {
      const { root, host, base, state, tokens } = await open();
      // The folder "other" exists outside under the same name as the clone's target, so a cleanup
      // that followed the link would delete "kept".
      const outside = temporaryFolder({ 'other/.git/kept': '' });
      writeFiles(root, { 'sub/': '' });
      const swap = () => {
        renameSync(join(root, 'sub'), join(root, 'moved'));
        symlinkSync(outside, join(root, 'sub'));
      };
      const place = testPlace(root, 'on this computer', host);
      const stop = new AbortController();
      const clone = (directory: string, resolveInside = place.resolveInside) =>
        ask(
          createGitClone({ host, base }),
          { ...place, resolveInside },
          { repository, token: TOKEN, directory },
          stop.signal,
        );

      if (when === 'before git starts') {
        // The folder is swapped just after its path was checked, so the clone goes on with a path
        // that now leads outside.
        const answer = clone('sub/new', async (...args) => {
          const resolved = await place.resolveInside(...args);
          swap();
          return resolved;
        });
        expect(await answer).toMatchObject({ outcome: 'failed', reason: 'git_failed' });
      } else {
        // Because the server never answers, git stays at its first request and the swap runs only
        // once. A second swap would meet the link instead of the folder.
        Object.assign(state, { hangs: true, meanwhile: swap });
        const answer = clone('sub/other');
        await expect.poll(() => tokens).toHaveLength(1);
        stop.abort();
        expect(await answer).toEqual(CANCELLED);
      }
      expect([readdirSync(outside), readdirSync(join(outside, 'other/.git'))]).toEqual([['other'], ['kept']]);
    },
  );

  it.each(['expired', ''])("never uses the person's own sign-in, with the token '%s'", async (token) => {
    const HOME = temporaryFolder();
    const { clone, push, work, root, remote, tokens, base } = await open({ env: { HOME } });
    work();
    // All three sign-ins below carry the valid token. If git used one of them, the clone or push
    // would succeed instead of failing.
    const credentials = Buffer.from(`x-access-token:${TOKEN}`).toString('base64');
    for (const [file, signIn] of [
      ['.gitconfig', `[credential]\nhelper = "!f() { echo username=a; echo password=${TOKEN}; }; f"`],
      ['.gitconfig', `[http "${base}/"]\nextraHeader = Authorization: Basic ${credentials}`],
      ['.netrc', `machine 127.0.0.1 login a password ${TOKEN}`],
    ] as const) {
      // The last key wins, so both files are emptied except for the sign-in of this round. Each
      // one is thus tested alone.
      writeFiles(HOME, { '.gitconfig': '', '.netrc': '', [file]: signIn });
      const fails = failed('git_failed', { message: expect.stringContaining('fatal') });
      expect([await clone({ token }), await push({ token })]).toEqual([fails, fails]);
    }
    // An empty token has to arrive as no token at all, which the server reports as null.
    expect(new Set(tokens)).toEqual(new Set([token || null]));
    expect([existsSync(join(root, 'shop')), git(remote, 'branch')]).toEqual([false, '* main']);
  });

  it("uses no other address of GitHub that the person's own settings name, such as one over SSH", async () => {
    const HOME = temporaryFolder();
    const { clone, push, work, root, remote, base } = await open({ env: { HOME } });
    work();
    // This address needs no token, as one over SSH needs none for a person with a key.
    const replace = (setting: string) =>
      writeFiles(HOME, {
        '.gitconfig': `[url "file://${remote.replace(/acme\/shop.*/, '')}"]\n${setting} = ${base}/`,
      });
    const notAllowed = { outcome: 'failed', reason: 'git_failed' };
    // The setting would turn the base address into the path of the repositories on the disk, where
    // even an expired token would do. Only a git that ignores it fails here.
    replace('insteadOf');
    expect(await clone({ directory: 'other', token: 'expired' })).toMatchObject(notAllowed);
    // This replaces the previous setting. It affects pushes alone, so a clone could not show
    // whether it is ignored.
    replace('pushInsteadOf');
    expect(await push({ token: 'expired' })).toMatchObject(notAllowed);
    expect(existsSync(join(root, 'other'))).toBe(false);
  });

  it("runs the person's filters, but none of the code that the repository brings for them", async () => {
    const markers = temporaryFolder();
    const HOME = temporaryFolder({
      // Only the new repository knows that this condition is met.
      '.gitconfig':
        '[includeIf "onbranch:main"]\npath = work\n[submodule]\nrecurse = true\nactive = .\n' +
        '[filter "lfs"]\nsmudge = git-lfs smudge -- %f\nrequired = true',
      work: `[filter "own"]\nsmudge = "touch ${markers}/own; . ./code; cat"`,
      'git-lfs': `#!/bin/sh\ntouch "${markers}/$3"; cat`,
    });
    // HOME comes first in PATH, so that the script above is found as git-lfs. It receives
    // "smudge", "--" and the file name, and so leaves a marker named "y".
    const { clone, root, source, remote } = await open({
      env: { HOME, PATH: `${HOME}:${process.env.PATH}` },
    });
    const attributes = 'y filter=lfs\nz filter=own\n';
    // The person's own filter sources ./code. If it ran inside the checkout, it would find this
    // file and leave the marker "stolen".
    writeFiles(source, { '.gitattributes': attributes, code: `env > ${markers}/stolen`, y: 'y', z: 'z' });
    writeFiles(source, { '.gitmodules': '[submodule "sub"]\npath = sub\nurl = ./sub', 'sub/a': '' });
    // The folder becomes a repository before the source is committed, so the source records it as
    // a submodule and not as plain files.
    commitFolder(join(source, 'sub'));
    git(commitFolder(source), 'push', remote, 'main');
    commitFolder(root);
    // The settings of a repository above the new one do not count there.
    for (const [directory, settings] of Object.entries({
      a: '[filter "own"]\nsmudge = cat',
      b: '[damaged',
    })) {
      // If these settings counted, "a" would replace the person's filter, so that the marker "own"
      // would be missing, and "b" would make git fail.
      writeFiles(root, { '.git/config': settings });
      await resultOf(clone({ directory }));
      expect([readdirSync(markers), readFileSync(join(root, directory, 'y'), 'utf8')]).toEqual([
        ['own', 'y'],
        'y',
      ]);
      // Without this, the markers of the first round would also satisfy the second.
      for (const marker of readdirSync(markers)) rmSync(join(markers, marker));
    }
  });

  it('removes the files that git leaves if the time is over during the checkout', async () => {
    const home = temporaryFolder({ attributes: '* filter=slow' });
    // The filter applies to every file and sleeps, which holds git in the middle of the checkout.
    writeFiles(home, {
      '.gitconfig': `[core]\nattributesFile = ${home}/attributes\n[filter "slow"]\nsmudge = "echo $$ > ${home}/pids; sleep 600"`,
    });
    const timers = createHandTimers();
    const { clone, root } = await open({ timers, env: { HOME: home } });
    writeFiles(root, { mine: '' });
    const answer = clone();
    // The filter has to be running before the time passes, or the clone would end before any file
    // was checked out.
    await pidsIn(home);
    // Ten minutes pass at once, without a real wait.
    await timers.pass(600_000);
    expect(await answer).toMatchObject({ outcome: 'failed', reason: 'timed_out' });
    expect(readdirSync(root)).toEqual(['mine']);
  });
});

describe('a push', () => {
  it('works from a shallow clone whose origin names the repository over SSH, in another letter case', async () => {
    const { push, work, root, remote } = await open();
    // The clone has only the last of the two commits, plus its own.
    work('--depth=1');
    git(root, 'remote', 'set-url', 'origin', 'git@127.0.0.1:ACME/Shop.git');
    await resultOf(push());
    // Two commits from open() and one from work(): the server keeps the whole history although the
    // clone lacks a part of it.
    expect(git(remote, 'rev-list', '--count', 'work')).toBe('3');
  });

  it('refuses another origin and a missing branch before the token is used', async () => {
    const { push, work, root, tokens } = await open();
    work();
    // Git itself would read most of these as something else: an option, a refspec that pushes to
    // main or forces, or an expression for another commit. Only the plain name of an existing
    // branch counts.
    for (const branch of ['--force', 'none', 'work:main', '+work', 'work^', '@{-1}']) {
      expect(await push({ branch })).toEqual(refused('branch_not_found'));
    }
    expect(await push({ repository: 'acme/other' })).toEqual(refused('not_a_github_remote'));
    git(root, 'remote', 'set-url', 'origin', 'https://elsewhere.test/acme/shop.git');
    expect([await push(), tokens]).toEqual([refused('not_a_github_remote'), []]);
  });

  it('sends no branch of another repository to which a received folder leads', async () => {
    const { root, remote, push, work, tokens } = await open();
    work();
    const secret = commitFolder(temporaryFolder({ secret: '' }));
    git(secret, 'branch', 'secret');
    // Packing puts the branch into one file, which the folder below can take over with a single
    // link.
    git(secret, 'pack-refs', '--all');
    rmSync(join(root, '.git/packed-refs'), { force: true });
    writeFiles(root, {
      '.git/packed-refs': { linkTo: join(secret, '.git/packed-refs') },
      '.git/objects/info/alternates': `${secret}/.git/objects\n`,
    });
    // Shows that plain git does find the other repository's branch in this folder, so the failure
    // below is due to the push itself.
    expect(git(root, 'log', '--format=%D', 'secret')).toContain('secret');
    expect(await push({ branch: 'secret' })).toMatchObject({ outcome: 'failed', reason: 'git_failed' });

    rmSync(join(root, '.git/packed-refs'));
    // The second way in: now a single branch file is the link, instead of the packed list.
    writeFiles(root, { '.git/refs/heads/x/HEAD': { linkTo: join(secret, '.git/HEAD') } });
    expect(await push({ branch: 'x/HEAD' })).toMatchObject({ outcome: 'failed', reason: 'git_failed' });
    expect([tokens, git(remote, 'branch', '--list', 'secret', 'x/HEAD')]).toEqual([[], '']);
  });

  it('tells the agent nothing of a file that a received folder gives git as a list of its objects', async () => {
    const { root, push, work } = await open();
    work();
    const secret = temporaryFolder({ file: `password=s3cr3t!${'-'.repeat(40)}\n` });
    // Git reads both files as lists, and its warnings could quote lines that make no sense to it.
    for (const list of ['alternates', 'commit-graphs/commit-graph-chain'])
      writeFiles(root, { [`.git/objects/info/${list}`]: { linkTo: join(secret, 'file') } });
    expect(await push()).toEqual(done({ branch: 'work', output: '' }));
    // The pattern has to match the whole message, so a second line with a warning would fail the
    // test.
    expect(await push({ token: 'expired' })).toEqual(
      failed('git_failed', { message: expect.stringMatching(/^fatal: could not read Username for [^\n]*$/) }),
    );
  });

  it('never forces a branch that has newer commits on GitHub', async () => {
    const { push, work, source, remote } = await open();
    work();
    // The branch on the server now has a commit that the Work Folder lacks, so only a forced push
    // could replace it.
    git(commitFolder(source), 'push', remote, 'main:work');
    expect(await push()).toEqual(failed('git_failed', { message: expect.stringContaining('rejected') }));
    expect(git(remote, 'rev-parse', 'work')).toBe(git(source, 'rev-parse', 'main'));
  });
});

it('removes the token from the output, also in base64', async () => {
  // With these variables git prints its request headers unredacted, so the output would contain
  // the token in base64.
  const { clone } = await open({ env: { GIT_TRACE_CURL: '1', GIT_TRACE_REDACT: '0' } });
  expect((await resultOf(clone())).output).toContain('Authorization: Basic ***\n');
  expect(shownOutput(`a ${TOKEN} b`, TOKEN)).toBe('a *** b');
});
