/*
 * Lists a folder inside a WSL distribution with a single run of `find` there. The output is
 * collected whole, parsed into entries, grouped by parent folder and then yielded with each folder
 * directly before its contents. Nothing is yielded until the listing counts as complete enough, so
 * a failed one throws before the first entry.
 */
import { posix } from 'node:path';
import { letOthersWork } from '../let-others-work';
import { compareNames, SKIPPED_FOLDERS, type WalkEntry, type WalkOptions } from '../places/folder-place';
import { bashScript, GO_TO_REAL_FOLDER, type WslRunner } from './wsl-runner';

const WALK_SECONDS = 120;
/** The letter of the type, the size, the time of the last change in seconds, and the path below the start. */
const FIND_FORMAT = '%y\\t%s\\t%T@\\t%P\\0';

const IS_READABLE = '[ -d "$1" ] && [ -r "$1" ] && [ -x "$1" ]';

/**
 * `shift` drops the start folder, so that `"$@"` holds only the arguments for `find`.
 */
const FIND_IN_FOLDER = `${GO_TO_REAL_FOLDER}; shift; exec find . -mindepth 1 "$@"`;
const PRINT = ['-printf', FIND_FORMAT];
/**
 * The `slice(1)` removes the leading `-o`: names a and b give `( -name a -o -name b ) -type d`.
 */
const IS_SKIPPED = [
  '(',
  ...SKIPPED_FOLDERS.flatMap((name) => ['-o', '-name', name]).slice(1),
  ')',
  '-type',
  'd',
];
const ONE_LEVEL = ['-maxdepth', '1', ...PRINT];
/**
 * A skipped folder is printed itself, but `-prune` keeps `find` from entering it.
 */
const EVERY_LEVEL = ['(', ...IS_SKIPPED, '-prune', ...PRINT, ')', '-o', ...PRINT];

/** Yields the same entries in the same order as the walk of a folder of this computer. */
export async function* wslWalk(
  run: WslRunner,
  start: string,
  options: WalkOptions,
): AsyncGenerator<WalkEntry> {
  const { recursive, signal, complete = false } = options;
  signal?.throwIfAborted();
  const find = bashScript(FIND_IN_FOLDER, start, ...(recursive ? EVERY_LEVEL : ONE_LEVEL));
  const { exitCode, stdout, stderr } = await run(find, { seconds: WALK_SECONDS, signal });
  signal?.throwIfAborted();
  // `find` also exits with 1 if it skipped a folder below the start.
  const isListed =
    exitCode === 0 ||
    (exitCode === 1 && !complete && (await run(bashScript(IS_READABLE, start))).exitCode === 0);
  if (!isListed) throw new Error(stderr.trim() || 'The folder could not be walked.');

  const levels = new Map<string, WalkEntry[]>();
  for (const entry of foundEntriesOf(stdout, start)) {
    const parent = posix.dirname(entry.relative);
    // `push` returns the new length, which is never 0, so the list is created only for a parent
    // without one.
    if (!levels.get(parent)?.push(entry)) levels.set(parent, [entry]);
    await letOthersWork(signal);
  }
  for (const entry of inWalkOrder(levels, '.')) {
    await letOthersWork(signal);
    yield entry;
  }
}

function* foundEntriesOf(output: Buffer, start: string): Generator<WalkEntry> {
  for (let from = 0, to = output.indexOf(0); to >= 0; from = to + 1, to = output.indexOf(0, from)) {
    const [type, size, seconds, ...pathPieces] = output.toString('utf8', from, to).split('\t');
    // A name may contain tabs, so the pieces after the third tab are joined again.
    const relative = pathPieces.join('\t');
    if (!type || relative === '') continue;
    yield {
      relative,
      absolute: posix.join(start, relative),
      kind: type === 'd' ? 'folder' : 'file',
      size: Number(size),
      modifiedAt: new Date(Math.round(Number(seconds) * 1000)).toJSON(),
      link: type === 'l',
      regular: type === 'f',
    };
  }
}

function* inWalkOrder(levels: ReadonlyMap<string, WalkEntry[]>, parent: string): Generator<WalkEntry> {
  // Siblings are compared by their own names: below `a/b`, the path `a/b/c.txt` is cut at 4 and
  // gives `c.txt`.
  const nameOf = (entry: WalkEntry) => entry.relative.slice(parent === '.' ? 0 : parent.length + 1);
  for (const entry of levels.get(parent)?.sort((a, b) => compareNames(nameOf(a), nameOf(b))) ?? []) {
    yield entry;
    yield* inWalkOrder(levels, entry.relative);
  }
}
