import { lstat } from 'node:fs/promises';
import { posix } from 'node:path';
import { errorCodeOf } from '../../files/file-errors';
import { type FolderPlace, passesGitFolder } from '../places/folder-place';
import { followProgram } from '../programs/follow-program';
import type { ProgramHost } from '../programs/program-host';
import { answersIn, type GitAnswer, gitFailed, NEXT_ANSWER } from './git-answer';
import { linkInGitFolder } from './links-in-git-folder';
import {
  canBeTurnedOff,
  driversToTurnOff,
  FILTER_NOT_TURNED_OFF,
  filterForWritingAlone,
  startFiltersOutside,
  filterTurnedOff,
  hooksToTurnOff,
  hookTurnedOff,
  LIST_SETTINGS,
  namesBranchFolder,
  namesOtherWriter,
  namesWorkTree,
  OTHER_WRITER,
} from './repository-filters';

/** Runs git in the root of a chosen folder. A path that comes from somebody else must be passed after "--". */
export interface Git {
  /** The command runs none of the programs that the repository's settings name, unless `programs` allows it. */
  run(place: FolderPlace, args: readonly string[], options?: GitOptions): Promise<GitAnswer>;
  /**
   * Returns the folder's path from the repository's root, ending in "/", or the empty text at the root. `use` tells
   * whether git will write anything, also a branch or a commit.
   */
  repositoryOf(
    place: FolderPlace,
    use: 'read' | 'write',
  ): Promise<GitAnswer<string> | { ok: false; reason: 'not_a_repository' }>;
}

export interface GitOptions {
  readonly mostSeconds?: number;
  /**
   * Which of the repository's programs may run: "none" is for reading, "of_written_files" allows the known
   * filters that produce the content of written files, and "all" includes hooks, as in the person's own git.
   */
  readonly programs?: 'none' | 'of_written_files' | 'all';
  /**
   * When git has printed more than this many bytes, it is stopped and counts as successful. Without this, a command
   * that prints too much fails, unless `outputMayBeCut`.
   */
  readonly mostBytes?: number;
  /** The command starts in this folder instead of the root. Relative to the root, or a place path. */
  readonly folder?: string;
  /** The command uses this git folder instead of the one that git would find. Relative to the root, or a place path. */
  readonly gitFolder?: string;
  /** Git usually refuses a repository of another user, because its settings may name programs. */
  readonly ofAnyOwner?: boolean;
  /** A place path. The command uses this index instead of the repository's. */
  readonly indexFile?: string;
  /**
   * For commands of which only the exit code matters: output that was not read completely is then not an error. A
   * program that a hook started can keep the output open. Must not be set if the output is parsed, because an
   * incomplete one would look valid.
   */
  readonly outputMayBeCut?: boolean;
}

/** The options for a step that the person asked for. Hooks can take minutes. */
export const PERSONS_STEP = {
  programs: 'all',
  mostSeconds: 600,
  outputMayBeCut: true,
} as const satisfies GitOptions;

export const GIT_SECONDS = 30;
export const linkOutsideMessage = (link: string) =>
  `這個儲存庫的 git 資料夾裡有連結「${link}」，git 會經由它寫到別的地方，所以沒有執行。`;
/** The message contains a command that works in the shells of Linux and macOS and in PowerShell. */
export const UNKNOWN_WORK_TREE =
  '這個儲存庫的 git 資料夾放在別的地方，也沒有記下它屬於這個資料夾，所以沒有寫入。如果它是你自己的，請在這個資料夾的終端機執行一次：git config core.worktree "$(git rev-parse --show-toplevel)"';
export const GIT_TOO_OLD = '這台電腦的 git 太舊，請更新到 2.31 或更新的版本。';
export const OUTPUT_NOT_READ = '沒有讀到 git 的完整輸出，請再試一次。';
export const OUTPUT_TOO_LONG = 'git 的輸出太長，沒有讀取。資料夾裡可能有大量應該忽略的檔案。';

/**
 * Git passes its `-c` settings and its variables on to every hook and filter, and their own git commands obey them
 * too. So a command that runs them must have no setting that changes what git finds, prints or writes.
 */
const FIXED_SETTINGS = ['-c', 'core.fsmonitor=false'];
const FIXED_VARIABLES = { GIT_TERMINAL_PROMPT: '0' };

/** A submodule has settings of its own, whose programs are not turned off. */
const NO_HOOKS_OR_SUBMODULES = ['-c', 'core.hooksPath=/dev/null', '-c', 'submodule.recurse=false'];
const READ_SETTINGS = [
  ...['-c', 'safe.bareRepository=all'],
  // Without this, a diff could update the index.
  ...['-c', 'diff.autoRefreshIndex=false'],
  // The output is parsed, and the person's own settings may print names and lines in another form.
  ...['core.quotePath', 'color.diff', 'color.grep', 'grep.fullName'].flatMap((name) => [
    '-c',
    `${name}=false`,
  ]),
];
/**
 * A partial clone fetches missing objects with the program that its settings name. These variables prevent that.
 * Older versions of git do not know the first one; the second allows them no protocol for fetching.
 */
const NO_FETCH_VARIABLES = { ...FIXED_VARIABLES, GIT_NO_LAZY_FETCH: '1', GIT_ALLOW_PROTOCOL: 'none' };
/** To download a file, Git LFS would run the programs that the repository names for a sign-in or a transfer. */
const WRITE_VARIABLES = { ...NO_FETCH_VARIABLES, GIT_LFS_SKIP_SMUDGE: '1' };
const READ_VARIABLES = { ...NO_FETCH_VARIABLES, GIT_OPTIONAL_LOCKS: '0', GIT_LITERAL_PATHSPECS: '1' };
const VARIABLES = { none: READ_VARIABLES, of_written_files: WRITE_VARIABLES, all: FIXED_VARIABLES };

/**
 * These commands neither open a file of the work tree nor change anything, so no filter and no hook runs, and the
 * settings need not be searched for them first.
 */
const RUNS_NOTHING = new Set([
  'check-ref-format',
  'config',
  'for-each-ref',
  'ls-tree',
  'remote',
  'rev-list',
  'rev-parse',
  'show-ref',
  'symbolic-ref',
]);

/** Several questions in one command. The last answer is the git folder that all worktrees share. */
const WHERE_IT_LIES = [
  ...['rev-parse', '--is-inside-work-tree', NEXT_ANSWER, '--show-prefix', NEXT_ANSWER],
  ...['--show-toplevel', NEXT_ANSWER, '--absolute-git-dir', NEXT_ANSWER],
  ...['--path-format=absolute', '--git-common-dir', NEXT_ANSWER],
];

/** Limits the output, because settings that include each other can grow without end. */
const MOST_SETTINGS_BYTES = 4 * 1024 * 1024;
/** Enough for the paths of some hundred thousand changed files. */
const MOST_OUTPUT_BYTES = 16 * 1024 * 1024;
const MOST_ERROR_BYTES = 1024 * 1024;
/** Git's exit code for an unknown option. Versions before 2.26 do not know `--show-scope` in `LIST_SETTINGS`. */
const UNKNOWN_OPTION = 129;
/** The exit code of the shell in a WSL distribution if it has no git. */
const COMMAND_NOT_FOUND = 127;

export function createGit(parts: { host: ProgramHost; mostSeconds?: number }): Git {
  const { host, mostSeconds = GIT_SECONDS } = parts;

  function runOnce(place: FolderPlace, args: readonly string[], options: GitOptions): Promise<GitAnswer> {
    const variables = {
      ...VARIABLES[options.programs ?? 'none'],
      ...(options.indexFile && { GIT_INDEX_FILE: options.indexFile }),
      ...(options.gitFolder && { GIT_DIR: options.gitFolder }),
    };
    const settings = [
      ...FIXED_SETTINGS,
      ...(options.ofAnyOwner ? ['-c', 'safe.directory=*'] : []),
      ...(options.folder === undefined ? [] : ['-C', options.folder]),
    ];
    const started = place.commands.gitCommand([...settings, ...args], place.root, variables, {
      asGroup: false,
      isRead: isRead(options),
      isPersonsStep: options.programs === 'all',
    });
    const stdout = gatherBytes(options.mostBytes ?? MOST_OUTPUT_BYTES);
    const stderr = gatherBytes(MOST_ERROR_BYTES);

    return new Promise((resolve) => {
      const git = followProgram(host, started, {
        stdout(bytes) {
          if (stdout.isOver()) return;
          stdout.add(bytes);
          if (!stdout.isOver()) return;
          if (options.mostBytes === undefined && options.outputMayBeCut) return;
          clearTimer();
          git.stop();
          if (options.mostBytes === undefined)
            resolve({ ok: false, reason: 'git_failed', message: OUTPUT_TOO_LONG });
          else
            resolve({ ok: true, value: { code: 0, stdout: stdout.all(), stderr: stderr.all().toString() } });
        },
        stderr: stderr.add,
      });
      const clearTimer = host.timers.after((options.mostSeconds ?? mostSeconds) * 1000, () => {
        git.stop();
        resolve({ ok: false, reason: 'timed_out' });
      });
      void git.ended.then(({ exitCode, error, outputCut }) => {
        clearTimer();
        if (errorCodeOf(error) === 'ENOENT') resolve({ ok: false, reason: 'git_missing' });
        else if (error) resolve({ ok: false, reason: 'git_failed', message: error.message });
        else if (outputCut && !options.outputMayBeCut)
          resolve({ ok: false, reason: 'git_failed', message: OUTPUT_NOT_READ });
        else
          resolve({
            ok: true,
            value: { code: exitCode, stdout: stdout.all(), stderr: stderr.all().toString() },
          });
      });
    });
  }

  /**
   * Returns the settings as `LIST_SETTINGS` prints them. Fails if they name a filter or a hook that cannot be turned
   * off.
   */
  async function safeSettings(place: FolderPlace, options: GitOptions = {}): Promise<GitAnswer<string>> {
    const listed = await runOnce(place, LIST_SETTINGS, {
      ...options,
      programs: 'none',
      mostBytes: MOST_SETTINGS_BYTES,
    });
    if (!listed.ok) return listed;
    const { code, stdout } = listed.value;
    if (code === COMMAND_NOT_FOUND) return { ok: false, reason: 'git_missing' };
    if (code === UNKNOWN_OPTION) return { ok: false, reason: 'git_failed', message: GIT_TOO_OLD };
    if (code !== 0) return gitFailed(listed.value);

    const settings = stdout.toString();
    const mayBeRead =
      stdout.length <= MOST_SETTINGS_BYTES &&
      [...driversToTurnOff(settings), ...hooksToTurnOff(settings)].every(canBeTurnedOff);
    return mayBeRead
      ? { ok: true, value: settings }
      : { ok: false, reason: 'git_failed', message: FILTER_NOT_TURNED_OFF };
  }

  const run: Git['run'] = async (place, args, options = {}) => {
    if (options.programs === 'all') return runOnce(place, args, options);
    if (RUNS_NOTHING.has(args[0]!)) return runOnce(place, [...READ_SETTINGS, ...args], options);
    const listed = await safeSettings(place, options);
    if (!listed.ok) return listed;
    if (!isRead(options) && namesOtherWriter(listed.value))
      return { ok: false, reason: 'git_failed', message: OTHER_WRITER };
    const overrides = [
      ...startFiltersOutside(listed.value, isRead(options)),
      ...hooksToTurnOff(listed.value).flatMap(hookTurnedOff),
      ...driversToTurnOff(listed.value).flatMap(isRead(options) ? filterTurnedOff : filterForWritingAlone),
    ];
    const settings = isRead(options) ? READ_SETTINGS : [];
    return runOnce(place, [...NO_HOOKS_OR_SUBMODULES, ...settings, ...overrides, ...args], options);
  };

  /**
   * Whether the repository and the folder belong together. The git folder's files can lead to the repository of another
   * folder, whose branch a commit would change, and its settings can name any folder as the work tree, such as the
   * person's home folder, where a switch would replace files.
   *
   * `top` is the root of the work tree, `used` its own git folder, and `home` the git folder that all worktrees share.
   */
  async function isItsOwn(
    place: FolderPlace,
    settings: string,
    { top, used, home, use }: { top: string; used: string; home: string; use: 'read' | 'write' },
  ): Promise<GitAnswer<boolean>> {
    if (namesBranchFolder(settings)) return { ok: true, value: false };
    // The git folder of a worktree lies in the shared one, unless somebody has edited its files. Git would also write
    // to the shared folder that they name.
    if (used !== home && !(await isSameFolder(place, posix.dirname(used), `${home}/worktrees`)))
      return { ok: true, value: false };
    if (!namesWorkTree(settings) && (await isSameFolder(place, home, `${top.replace(/\/$/, '')}/.git`)))
      return { ok: true, value: true };

    const fromTop = await run(place, ['rev-parse', '--absolute-git-dir'], { folder: top });
    if (!fromTop.ok) return fromTop;
    if (fromTop.value.stdout.toString() !== `${used}\n`) return { ok: true, value: false };
    // Only its settings can tell to which folder a git folder belongs that is not named `.git`, such as a submodule's.
    // `.GIT` counts as `.git`, because git returns the name in the letter case in which a file has led to it.
    if (used === home && !passesGitFolder(posix.basename(home)))
      return use === 'read' || namesWorkTree(settings)
        ? { ok: true, value: true }
        : { ok: false, reason: 'git_failed', message: UNKNOWN_WORK_TREE };
    const known = await run(place, ['worktree', 'list', '--porcelain'], { gitFolder: home });
    if (!known.ok) return known;
    const listed = known.value.stdout.toString().split('\n');
    const areTop = await Promise.all(
      listed.map((line) => isSameFolder(place, line.replace(/^worktree /, ''), top)),
    );
    return { ok: true, value: areTop.includes(true) };
  }

  return {
    run,
    async repositoryOf(place, use) {
      // Every action in a repository starts with this, so without git, or with settings that never end, it fails here.
      const settings = await safeSettings(place);
      if (!settings.ok) return settings;
      const shown = await run(place, WHERE_IT_LIES);
      if (!shown.ok) return shown;
      // Git refuses a repository that belongs to another user, which is common on external disks. Its message tells
      // what to do.
      if (shown.value.stderr.includes('safe.directory')) return gitFailed(shown.value);
      const [inside, ...paths] = answersIn(shown.value);
      if (shown.value.code !== 0 || inside !== 'true') return { ok: false, reason: 'not_a_repository' };
      const [prefix, top, used, home] = paths as [string, string, string, string];
      // Versions before 2.31 repeat the option that they do not know.
      if (home.startsWith('--')) return { ok: false, reason: 'git_failed', message: GIT_TOO_OLD };
      const isOwn = await isItsOwn(place, settings.value, { top, used, home, use });
      if (!isOwn.ok) return isOwn;
      if (!isOwn.value) return { ok: false, reason: 'not_a_repository' };
      if (use === 'write') {
        const message = await linkInGitFolder(place, home).then(
          (link) => link && linkOutsideMessage(link),
          (error: Error) => error.message,
        );
        if (message !== null) return { ok: false, reason: 'git_failed', message };
      }
      return { ok: true, value: prefix };
    },
  };
}

/**
 * Git lists a worktree by the path that was once typed, maybe in another letter case. But on most disks of Linux,
 * `Website` and `website` are two folders, and a received folder must not pass for the person's own one.
 */
async function isSameFolder(place: FolderPlace, one: string, other: string): Promise<boolean> {
  if (one === other) return true;
  if (one.normalize().toLowerCase() !== other.normalize().toLowerCase()) return false;
  const statusOf = (path: string) => lstat(place.fileSystemPath(path), { bigint: true }).catch(() => null);
  const [first, second] = await Promise.all([statusOf(one), statusOf(other)]);
  return first !== null && first.ino === second?.ino && first.dev === second.dev;
}

const isRead = ({ programs = 'none' }: GitOptions) => programs === 'none';

/** Like `run`, but every exit code except 0 is a failure. */
export async function runToTheEnd(
  git: Git,
  place: FolderPlace,
  args: readonly string[],
  options?: GitOptions,
): Promise<GitAnswer> {
  const ran = await git.run(place, args, options);
  return ran.ok && ran.value.code !== 0 ? gitFailed(ran.value) : ran;
}

/**
 * Collects pieces until they have more than `most` bytes in total, so the caller can still see that there was more.
 */
function gatherBytes(most: number) {
  const pieces: Buffer[] = [];
  let length = 0;
  return {
    add(bytes: Buffer): void {
      if (length > most) return;
      pieces.push(bytes);
      length += bytes.length;
    },
    isOver: () => length > most,
    all: () => Buffer.concat(pieces),
  };
}
