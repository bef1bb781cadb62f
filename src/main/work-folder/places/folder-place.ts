import type { FileHandle } from 'node:fs/promises';
import type { StartedProgram } from '../programs/started-program';

/**
 * One picked folder, on this computer or in a WSL distribution. All access to its files, and all programs that start
 * in it, must go through this.
 *
 * A "place path" is a real path in the form of the folder's own system, for example a Linux path in WSL.
 */
export interface FolderPlace {
  readonly root: string;
  /** Identifies the folder as it was picked, so that what runs in it can be counted or stopped. */
  readonly key: string;
  /** Turns a path relative to the folder into a place path inside it, and resolves every link. */
  resolveInside(relative: string, options: { mustExist: boolean }): Promise<ResolvedPath>;
  /**
   * Returns the path relative to the root, with "/" between its parts. For the root itself, that is an empty text.
   */
  relativeOf(placePath: string): string;
  /** Returns the path at which the main process can open a place path. */
  fileSystemPath(placePath: string): string;
  /** Whether `fileSystemPath` leads to the entry that a walk found at this relative path, and not to another one. */
  reaches(relative: string): boolean;
  /**
   * Whether an open file is the one at this place path, and no part of the path was replaced with a link since it was
   * resolved.
   */
  isOpenAt(file: FileHandle, placePath: string): Promise<boolean>;
  /**
   * Lists the entries of a folder and of all folders inside it. Each level is sorted by name, and a folder's entries
   * follow directly after it. Links are not followed.
   */
  walk(start: string, options: WalkOptions): AsyncIterable<WalkEntry>;
  /**
   * Replaces a file's content, and keeps its permissions. `before` is called at the last moment, and nothing is
   * replaced if it throws.
   */
  replaceFile(placePath: string, bytes: Uint8Array, before?: () => Promise<void>): Promise<void>;
  /** Creates a private empty folder outside the picked one, to which the folder's programs have access. */
  makeScratchFolder(): Promise<ScratchFolder>;
  readonly commands: FolderCommands;
}

export type PathRefusal = {
  ok: false;
  reason: 'outside_folder' | 'not_found' | 'unreachable_name';
  message?: string;
};

export type ResolvedPath = { ok: true; path: string } | PathRefusal;

export interface FolderCommands {
  shellCommand(command: string, folder: string): StartedProgram;
  /**
   * `folder` is a real path. With `asGroup`, a stop also ends every process that git has started. The memory of
   * commands that only read is limited. Only in a step that the person asked for may git find programs in the folder.
   */
  gitCommand(
    args: readonly string[],
    folder: string,
    environment: Readonly<Record<string, string>>,
    options: { asGroup: boolean; isRead?: boolean; isPersonsStep?: boolean },
  ): StartedProgram;
}

export interface ScratchFolder {
  /** A place path. */
  readonly path: string;
  remove(): Promise<unknown>;
}

export interface WalkOptions {
  readonly recursive: boolean;
  readonly signal?: AbortSignal;
  /**
   * For callers that check each file when they open it. `size` and `modifiedAt` are then null, and it is not checked
   * whether a folder was replaced with a link to the outside. Both would need system calls.
   */
  readonly namesOnly?: boolean;
  /** Throws if a folder below the start cannot be read. Without this, such folders are skipped. */
  readonly complete?: boolean;
  /**
   * If this returns false, `size` and `modifiedAt` may be null. Each needs a system call, which takes seconds in a
   * folder with many thousand files.
   */
  readonly needsStatus?: (relative: string, kind: WalkEntry['kind']) => boolean;
}

export interface WalkEntry {
  /** The path relative to the start of the walk, with "/" between its parts. */
  readonly relative: string;
  /** A place path. */
  readonly absolute: string;
  /** A link to a folder counts as a "file". */
  readonly kind: 'folder' | 'file';
  readonly size: number | null;
  /** ISO 8601, in UTC. */
  readonly modifiedAt: string | null;
  readonly link: boolean;
  readonly regular: boolean;
}

export const GIT_FOLDER = '.git';

/** These folders are listed, but not their entries. */
export const SKIPPED_FOLDERS: readonly string[] = [GIT_FOLDER, 'node_modules'];

/** Sorts the names of one level. */
export const compareNames = (a: string, b: string) => a.localeCompare(b);

/**
 * The name that a system may use instead of this one: Windows drops what follows a colon, and dots and spaces at the end.
 * Some disks of macOS drop letters that are never shown.
 */
const nameOnDisk = (name: string) =>
  name
    .replace(/:.*/s, '')
    .replace(/\p{Default_Ignorable_Code_Point}/gu, '')
    .replace(/[. ]+$/, '')
    .toLowerCase();

/** Whether a path leads through the git folder on any system. On some disks, `.GIT/config` is git's own file. */
export const passesGitFolder = (relative: string) =>
  relative.split('/').some((name) => nameOnDisk(name) === GIT_FOLDER);

/** Joins two relative paths. The first one may be empty. */
export const below = (folder: string, relative: string) =>
  folder === '' ? relative : `${folder}/${relative}`;
