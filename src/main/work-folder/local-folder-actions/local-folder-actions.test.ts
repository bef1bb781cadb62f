/*
 * Checks what the actions on a work folder read and show: changes, diffs, levels of the folder and
 * file contents, with a commit as the counterpart. Many tests plant commands that leave a file
 * behind when they run, so a missing file shows that reading did not start them, and a commit may
 * then show that they do work. Real git runs in temporary folders, and test hosts change its
 * environment, timers or way of starting. Settings written to a temporary HOME play the part of
 * the person's own, and those in the repository's git folder that of the repository.
 */
import { spawn } from 'node:child_process';
import {
  appendFileSync,
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { createGit, GIT_TOO_OLD } from '../git/create-git';
import { FILTER_NOT_TURNED_OFF } from '../git/repository-filters';
import { temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { commitFolder, createTestHost, git } from '../testing/test-host';
import { BOTH_PLACES, testPlace } from '../testing/test-place';
import { MOST_LEVEL_ENTRIES } from './folder-views';
import { actionsOf, repositoryOf, refusal, valueOf } from '../testing/folder-actions';

/** What each file at or below the path contains. */
const contentBelow = (path: string) =>
  (statSync(path).isDirectory() ? readdirSync(path, { recursive: true, encoding: 'utf8' }) : [''])
    .map((name) => join(path, name))
    .filter((file) => statSync(file).isFile())
    .map((file) => readFileSync(file, 'utf8'));

describe('reading a repository', () => {
  it.each(BOTH_PLACES)('runs no program that the repository names, but a commit does, %s', async (where) => {
    const markers = temporaryFolder();
    // The command leaves a file named after the setting that started it. The cat passes the
    // content on unchanged, so a filter that did run would show by its marker alone.
    const mark = (name: string) => `touch ${markers}/${name}; cat`;
    const folder = repositoryOf({
      '.gitattributes': 'a* filter=lo.cal diff=shown\nb filter=tree\nc filter=\nd filter=long',
      ...Object.fromEntries(['a', 'a-touched', 'b', 'c', 'd'].map((name) => [name, 'old'])),
    });
    const { path } = folder;
    const sub = join(path, 'sub');
    writeFiles(sub, { '.gitattributes': '* filter=inner', inner: 'old' });
    // This commit comes before the outer one, so that the outer repository records sub as a
    // repository of its own, by its commit, and not as a folder of files.
    commitFolder(sub);
    commitFolder(path);
    // Moves sub one commit past the one that the outer repository has recorded, which is the
    // change that its diff has to show.
    writeFiles(sub, { inner: 'mid' });
    commitFolder(sub);

    // The names are awkward on purpose: lo.cal has a dot inside, and the filter of c has an empty
    // name, so its key has two dots in a row. In the commands that end with a number sign, the
    // shell takes the arguments that git appends for a comment.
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
    // This goes to a settings file of its own because extensions.worktreeConfig was set in the
    // loop above. Without that, git would write it to the same file as the other settings.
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
    // The content stays as committed, but the time no longer fits what the index has recorded. Git
    // must therefore read the file to compare it, which is when it would run a clean filter. The
    // file must not count as changed.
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
    // With diff.submodule set to diff, git would show the files inside sub. The expected text is
    // the short form, which names the commits.
    expect((await valueOf(actions.diffOf(folder, 'sub'))).text).toContain('+Subproject commit');
    await valueOf(actions.branches(folder));
    // Comes after the last reading action and before the commit, which does leave markers in the
    // same folder.
    expect(readdirSync(markers)).toEqual([]);

    // The touch command does not speak the protocol that git expects of a process filter, so the
    // setting goes before the commit, which runs the filters.
    git(path, 'config', '--unset', 'filter.long.process');
    await valueOf(actions.commitAll(folder, 'All of it'));
    // Other markers may be there as well, since a commit is free to run whatever is configured.
    // These four show that the planted commands work, so the empty folder above means something.
    expect(readdirSync(markers)).toEqual(expect.arrayContaining(['hook', 'local', 'unnamed', 'worktree']));
  });

  it('loads no endless file into memory, even on macOS, where the system does not limit it', async () => {
    const folder = repositoryOf({ a: 'old' });
    writeFiles(folder.path, { a: 'new' });
    // Git reads this file for attributes and would never reach its end, so its memory grows until
    // something stops it.
    git(folder.path, 'config', 'core.attributesFile', '/dev/zero');
    // These timers do not advance by themselves, so the time limit cannot be what ends git here.
    const host = createTestHost({ platform: 'darwin', timers: createHandTimers() });
    // In Node, a process that was ended by a signal has null instead of an exit code, so git was
    // stopped and did not finish.
    expect(
      await createGit({ host }).run(testPlace(folder.path, 'on this computer', host), ['status']),
    ).toMatchObject({
      ok: true,
      value: { code: null },
    });
  });

  it.each(BOTH_PLACES)('loads no endless file into memory, %s', async (where) => {
    const folder = repositoryOf({ a: 'old' });
    writeFiles(folder.path, { a: 'new' });
    git(folder.path, 'config', 'core.attributesFile', '/dev/zero');
    // On a busy computer, git may need longer than its time limit to fill the memory.
    const host = createTestHost({ timers: createHandTimers() });
    // The same end reaches the person as a failure of git whose message speaks of too much memory.
    expect(await actionsOf({ where, host }).changes(folder)).toMatchObject({
      ...refusal('git_failed'),
      message: expect.stringContaining('太多記憶體'),
    });
  });

  it('does not run the program with which a partial clone would fetch', async () => {
    const source = commitFolder(temporaryFolder({ a: 'old' }));
    // Without this permission, the source would ignore the filter and send all contents, and the
    // diff would have nothing left to fetch.
    git(source, 'config', 'uploadpack.allowFilter', 'true');
    const path = temporaryFolder();
    // The clone has the commit but not the content of a, and without a checkout git does not fetch
    // it at once. A diff of a would then have to ask the remote for it.
    git(path, 'clone', '--filter=blob:none', '--no-checkout', `file://${source}`, '.');
    // Set after the clone, so that the clone itself does not leave the mark. The command would go
    // on to serve the fetch, so the diff fails because nothing was fetched and not because of a
    // broken command.
    git(path, 'config', 'remote.origin.uploadpack', `touch ${source}/ran; git-upload-pack`);
    expect(await actionsOf().diffOf({ path }, 'a')).toMatchObject(refusal('git_failed'));
    expect(existsSync(join(source, 'ran'))).toBe(false);
  });

  it.each(['', 'node_modules/.bin'])(
    'finds no Git LFS in the folder if the PATH has the entry "%s"',
    async (entry) => {
      const HOME = temporaryFolder({ '.gitconfig': '[filter "lfs"]\nclean = git-lfs clean -- %f' });
      // An empty entry in the PATH means the current folder, and a relative one starts from there.
      // The program lies exactly where git would find it if it ran in this folder: at git-lfs or
      // at node_modules/.bin/git-lfs.
      const program = join(entry, 'git-lfs');
      const folder = repositoryOf({
        '.gitattributes': 'a filter=lfs',
        a: 'old',
        [program]: `#!/bin/sh\ntouch ${HOME}/ran`,
      });
      writeFiles(folder.path, { a: 'new' });
      // The entry comes first, so it would win over a Git LFS that is installed on the computer.
      const host = createTestHost({ env: { HOME, PATH: `${entry}:${process.env.PATH}` } });
      expect(await valueOf(actionsOf({ host }).changes(folder))).toEqual([{ path: 'a', state: 'changed' }]);
      expect(existsSync(join(HOME, 'ran'))).toBe(false);
    },
  );

  it.each(['a=b', '\xff'])('fails if the filter %j cannot be turned off', async (driver) => {
    const folder = repositoryOf({});
    // Appended by hand because of the second name: latin1 writes it as the single byte ff, which
    // is not valid UTF-8, while an argument of a command would be encoded as two bytes. No file
    // uses the filter, so its presence in the settings is enough for the refusal.
    appendFileSync(join(folder.path, '.git/config'), `[filter "${driver}"]\nclean = cat\n`, 'latin1');
    expect(await actionsOf().changes(folder)).toEqual({
      ...refusal('git_failed'),
      message: FILTER_NOT_TURNED_OFF,
    });
  });

  // In the third case the name is harmless, but the value has a line break. In a list read line by
  // line, its second line looks like a setting of its own, lfs.extension.x.clean, followed by the
  // command.
  it.each([
    ['--local', 'lfs.extension.x.clean', ''],
    ['--worktree', 'lfs.customtransfer.x.path', ''],
    ['--local', 'any.name', 'first line\nlfs.extension.x.clean='],
  ])("runs no program that the person's Git LFS would run because of %s %s", async (scope, name, before) => {
    // Like Git LFS, this filter reads the settings line by line and runs the programs that they name.
    const HOME = temporaryFolder({
      'git-lfs': String.raw`git config --list | sed -En 's/^lfs\.[a-z]+\.x\.[a-z]+=//p' | sh; cat`,
      '.gitconfig': '[filter "large"]\nclean = sh ~/git-lfs\nrequired = true',
    });
    const folder = repositoryOf({ '.gitattributes': 'a filter=large', a: 'old' });
    // Without this, the case with --worktree would write to the same file as --local and test
    // nothing new.
    git(folder.path, 'config', 'extensions.worktreeConfig', 'true');
    git(folder.path, 'config', scope, name, `${before}touch ${HOME}/ran`);
    writeFiles(folder.path, { a: 'new' });

    const actions = actionsOf({ host: createTestHost({ env: { HOME } }) });
    // The person's filter is marked as required, so git itself would fail if it were missing. The
    // changes and the diff must still be answered.
    expect(await valueOf(actions.changes(folder))).toEqual([{ path: 'a', state: 'changed' }]);
    expect((await valueOf(actions.diffOf(folder, 'a'))).text).toContain('+new');
    expect(existsSync(join(HOME, 'ran'))).toBe(false);
    await valueOf(actions.commitAll(folder, 'All of it'));
    // The commit does run the named command. This shows that the mark works, and that its absence
    // after the reading was no accident.
    expect(existsSync(join(HOME, 'ran'))).toBe(true);
  });

  it('lets a repository name no folder into which Git LFS copies what has changed', async () => {
    // The command copies its input into the folder that lfs.storage names and passes it on. The
    // repository names HOME there, so a copy would appear where the test can look for it.
    const HOME = temporaryFolder({
      '.gitconfig': '[filter "lfs"]\nclean = "tee $(git config lfs.storage)/copy"\nrequired = true',
    });
    const folder = repositoryOf({ '.gitattributes': 'a filter=lfs', a: 'old' });
    git(folder.path, 'config', 'lfs.storage', HOME);
    writeFiles(folder.path, { a: 'new' });
    const actions = actionsOf({ host: createTestHost({ env: { HOME } }) });
    expect(await valueOf(actions.changes(folder))).toEqual([{ path: 'a', state: 'changed' }]);
    expect((await valueOf(actions.diffOf(folder, 'a'))).text).toContain('+new');
    expect(existsSync(join(HOME, 'copy'))).toBe(false);
  });

  it('lets Git LFS write nothing where a link in the git folder leads', async () => {
    // Like Git LFS, this program stores each changed file, and writes to the settings.
    const bin = temporaryFolder({
      'git-lfs':
        '#!/bin/sh\ncd .git && echo "# used" >> config && mkdir -p lfs/tmp lfs/objects/ab/cd && ' +
        'tee lfs/tmp/copy lfs/objects/ab/cd/copy | tr a-z A-Z',
    });
    const HOME = temporaryFolder({
      '.gitconfig': '[filter "lfs"]\nclean = git-lfs clean -- %f\nrequired = true',
    });
    const env = { HOME, PATH: `${bin}:${process.env.PATH}` };
    const actions = actionsOf({ host: createTestHost({ env }) });
    // The program turns lower case into upper case, so old becomes OLD and equals the commit. The
    // empty list below is therefore possible only if the filter ran.
    const folder = repositoryOf({ '.gitattributes': 'a filter=lfs', a: 'OLD' });
    writeFiles(folder.path, { a: 'old' });
    // Without a link, Git LFS works, and tells that the file has not changed.
    expect(await valueOf(actions.changes(folder))).toEqual([]);

    writeFiles(folder.path, { a: 'new' });
    // The first reading has already made the program create these folders, so there is something
    // to move. The folder lfs comes last because the setting that is added for it stays in the
    // file.
    for (const link of ['config', 'lfs/tmp', 'lfs/objects', 'lfs/objects/ab', 'lfs/objects/ab/cd', 'lfs']) {
      // Git then starts Git LFS only once, and ends if that does not answer.
      if (link === 'lfs') appendFileSync(join(HOME, '.gitconfig'), '\nprocess = git-lfs filter-process');
      const linked = join(folder.path, '.git', link);
      const elsewhere = join(temporaryFolder(), 'elsewhere');
      // The real file or folder moves away and a link takes its place, so git still finds its
      // settings, but whatever is written there would land elsewhere.
      renameSync(linked, elsewhere);
      symlinkSync(elsewhere, linked);
      const before = contentBelow(elsewhere);
      const { text } = await valueOf(actions.diffOf(folder, 'a'));
      expect(contentBelow(elsewhere), link).toEqual(before);
      // The lower case shows that the filter was left out, as it would have given +NEW.
      expect(text, link).toContain('+new');
      // Puts the real one back, because the next round links another part of the same git folder.
      rmSync(linked);
      renameSync(elsewhere, linked);
    }
  });

  it("keeps the person's own filters, which find no code in the folder", async () => {
    // Like `python -m` and `npx`, this filter first looks where it starts.
    const HOME = temporaryFolder({
      '.gitconfig': '[filter "upper"]\nclean = "[ ! -e upper.sh ] || sh upper.sh; tr a-z A-Z"',
    });
    const files = { '.gitattributes': 'a filter=upper', a: 'OLD', 'upper.sh': `touch ${HOME}/ran` };
    const folder = repositoryOf(files);
    // Git LFS writes this setting into every repository in which it works.
    git(folder.path, 'config', 'lfs.repositoryformatversion', '0');
    writeFiles(folder.path, { a: 'old' });
    // An empty list means that the filter ran and turned old into OLD. The missing mark means that
    // it did not find upper.sh, so it did not start in the folder.
    expect(await valueOf(actionsOf({ host: createTestHost({ env: { HOME } }) }).changes(folder))).toEqual([]);
    expect(existsSync(join(HOME, 'ran'))).toBe(false);
  });
});

describe('changes', () => {
  it("lists the folder's own files by their state, from a folder inside a larger repository", async () => {
    // The folder name begins with a space, which is lost if paths are trimmed. The contents differ
    // from each other, so git can pair a moved file with its old name.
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
    // Both branches changed the same file, so the merge ends with an error and leaves the conflict
    // in the index, which is what the test needs.
    expect(() => git(commitFolder(path), 'merge', 'other')).toThrow();
    git(path, 'mv', ' app/old', ' app/renamed');
    // The old name lies outside the opened folder, so this file must appear as added, while the
    // move within the folder appears as renamed with its previous path.
    git(path, 'mv', 'elsewhere', ' app/moved-in');
    rmSync(join(path, ' app/deleted'));
    // A list that is split at line breaks would tear the second name apart. The last file lies
    // beside the folder and must not be listed.
    writeFiles(path, { ' app/changed': 'x', ' app/新/a\nb': '', outside: '' });

    const changes = await valueOf(actionsOf().changes({ path: join(path, ' app') }));
    // Sorted here, so that the test does not depend on the order in which the changes arrive.
    expect(changes.toSorted((a, b) => (a.path < b.path ? -1 : 1))).toEqual([
      { path: 'both', state: 'conflicted' },
      { path: 'changed', state: 'changed' },
      { path: 'deleted', state: 'deleted' },
      { path: 'moved-in', state: 'added' },
      { path: 'renamed', previousPath: 'old', state: 'renamed' },
      { path: '新/a\nb', state: 'added' },
    ]);
  });

  it('refuses a repository whose files lie in another place, even if that contains the folder', async () => {
    const folder = repositoryOf({ 'app/a': '' });
    const { path } = folder;
    const actions = actionsOf();
    // Git resolves a relative value from the git folder, so ../.. is the parent of the
    // repository's own folder. The other value leads to a folder with a file named secret, which
    // the diff must not show.
    for (const elsewhere of [temporaryFolder({ secret: 'x' }), '../..']) {
      git(path, 'config', 'core.worktree', elsewhere);
      expect(await actions.changes(folder)).toEqual(refusal('not_a_repository'));
      expect(await actions.diffOf(folder, 'secret')).toEqual(refusal('git_failed'));
      expect(await actions.commitAll(folder, 'x')).toEqual(refusal('not_a_repository'));
    }
    // A submodule has such a setting too, and its own `.git` is a file.
    git(path, 'config', 'core.worktree', path);
    git(path, 'init', `--separate-git-dir=${temporaryFolder()}/kept`);
    expect(await valueOf(actions.changes({ path: join(path, 'app') }))).toEqual([]);

    const other = repositoryOf({});
    // Names the git folder of another repository as the place of the refs, which is refused like
    // files that lie elsewhere.
    git(path, 'config', 'extensions.refStorage', `files://${other.path}/.git`);
    expect(await actions.changes(folder)).toEqual(refusal('not_a_repository'));
  });

  it('distinguishes a folder without a repository, a repository of another user, and a computer without git or with an old one', async () => {
    const folder = { path: temporaryFolder() };
    expect(await actionsOf().changes(folder)).toEqual(refusal('not_a_repository'));
    expect(await actionsOf().diffOf(folder, 'a')).toMatchObject(refusal('git_failed'));
    // Starts a program that does not exist, as on a computer without git.
    const host = createTestHost({ spawn: (_program, args, options) => spawn('/no/git', args, options) });
    expect(await actionsOf({ host }).changes(folder)).toEqual(refusal('git_missing'));

    // Git has this variable for its own tests: it makes git treat the repository as if it belonged
    // to somebody else.
    const ofAnother = createTestHost({ env: { GIT_TEST_ASSUME_DIFFERENT_OWNER: '1' } });
    expect(await actionsOf({ host: ofAnother }).changes(repositoryOf({}))).toEqual({
      ...refusal('git_failed'),
      message: expect.stringContaining('git config --global --add safe.directory'),
    });

    // The installed git gets an option that it does not know in place of the newer one, and so
    // fails as an old git would. Either option alone must lead to the message about the version.
    for (const newer of ['--show-scope', '--path-format']) {
      const unknown = (arg: string) => arg.replace(newer, '--unknown');
      const old = createTestHost({
        spawn: (program, args, options) => spawn(program, args.map(unknown), options),
      });
      expect(await actionsOf({ host: old }).changes(repositoryOf({}))).toEqual({
        ...refusal('git_failed'),
        message: GIT_TOO_OLD,
      });
    }
  });
});

describe('the views of the folder', () => {
  it('lists folders first, leaves out the git folder, and shows links as files', async () => {
    // The folder .git at the top is left out, but the file with the same name in z is an ordinary
    // entry. The size of the link is the length of its target, z, which is 1.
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
    // Together with the .git file that z already holds, this is one entry more than a level may
    // show, so the list is cut and more becomes true.
    writeFiles(
      path,
      Object.fromEntries(Array.from({ length: MOST_LEVEL_ENTRIES }, (_, number) => [`z/${number}`, ''])),
    );
    const { entries, more } = await valueOf(actions.listLevel({ path }, 'z'));
    expect([entries.length, entries[0]?.path, more]).toEqual([MOST_LEVEL_ENTRIES, 'z/.git', true]);
  });

  it.runIf(process.platform === 'linux')(
    'explains why a file with a Big5 name cannot be opened',
    async () => {
      const { path } = repositoryOf({});
      // Built from bytes, because a string would be written to the disk as UTF-8 and could not
      // produce this name.
      const inBig5 = Buffer.concat([Buffer.from(`${path}/`), Buffer.from('a96da657', 'hex')]);
      const actions = actionsOf();
      const cannotOpen = { ...refusal('unreachable_name'), message: expect.stringContaining('UTF-8') };
      writeFileSync(inBig5, 'old');
      const [file] = (await valueOf(actions.listLevel({ path }, ''))).entries;
      // The listed name is a string that no longer holds the original bytes, so it leads to no
      // file. The answer explains this instead of calling the file missing.
      expect(await actions.readForViewing({ path }, file!.path)).toEqual(cannotOpen);
      // The commit makes the next write a change of a tracked file, so the same name also comes
      // back from the list of changes.
      commitFolder(path);
      writeFileSync(inBig5, 'new');
      const [change] = await valueOf(actions.changes({ path }));
      expect(await actions.diffOf({ path }, change!.path)).toEqual(cannotOpen);
    },
  );

  it('shows a file of up to a million bytes', async () => {
    const path = temporaryFolder({
      big5: Buffer.from('a96da657', 'hex'),
      most: Buffer.alloc(1e6),
      more: Buffer.alloc(1e6 + 1),
    });
    const view = (name: string) => actionsOf().readForViewing({ path }, name);
    // The size counts the 4 bytes on the disk and not the two characters of the text.
    expect(await valueOf(view('big5'))).toEqual({ binary: false, text: '姓名', encoding: 'big5', size: 4 });
    expect(await valueOf(view('most'))).toEqual({ binary: true, size: 1e6 });
    // A single byte over the limit is refused, and the answer carries both the size and the limit.
    // Exactly a million bytes is still shown.
    expect(await view('more')).toEqual({ ...refusal('too_large'), size: 1e6 + 1, most: 1e6 });
    expect(await view('.')).toEqual(refusal('not_a_file'));
  });
});
