import type { FileHandle } from 'node:fs/promises';
import type { StartedProgram } from '../programs/started-program';

/**
 * One picked folder, on this computer or in a WSL distribution. Nothing touches a path or starts a program in a
 * folder in any other way.
 *
 * A "place path" is a real path as the folder's own system writes it: a Linux path in WSL.
 */
export interface FolderPlace {
  readonly root: string;
  /** Names the folder as it was picked, for whoever counts or stops what runs in it. */
  readonly key: string;
  /** Turns a path relative to the folder into a place path inside it, with every link undone. */
  resolveInside(relative: string, options: { mustExist: boolean }): Promise<ResolvedPath>;
  /** The parts below the root, joined with "/". The root itself gives the empty text. */
  relativeOf(placePath: string): string;
  entersGitFolder(placePath: string): boolean;
  /** Where the main process's own file calls reach a place path. */
  fileSystemPath(placePath: string): string;
  /** Whether `fileSystemPath` leads to the entry that a walk found at this relative path, and not to another. */
  reaches(relative: string): boolean;
  /** Whether an open file is the one at this place path, and no link has come to lead there since it was resolved. */
  isOpenAt(file: FileHandle, placePath: string): Promise<boolean>;
  /** Each level comes in the order of its names, and a folder's entries come right after it. No link is followed. */
  walk(start: string, options: WalkOptions): AsyncIterable<WalkEntry>;
  /** Replaces a file's content in one step, and keeps its mode. */
  replaceFile(placePath: string, bytes: Uint8Array): Promise<void>;
  /** Makes a private empty folder outside the picked one, which the folder's programs can reach. */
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
   * `folder` is a real path. With `asGroup`, a stop also ends every process that git started. A read gets a bound on its
   * memory.
   */
  gitCommand(
    args: readonly string[],
    folder: string,
    environment: Readonly<Record<string, string>>,
    options: { asGroup: boolean; isRead?: boolean },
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
   * For whoever checks each file as it opens it. Leaves `size` and `modifiedAt` null, and does not look whether a
   * folder has become a link that leads out. Both cost system calls.
   */
  readonly namesOnly?: boolean;
  /**
   * Where it returns false, `size` and `modifiedAt` may be null. They cost a system call for each entry, which takes
   * seconds in a folder of many thousand files.
   */
  readonly needsStatus?: (relative: string, kind: WalkEntry['kind']) => boolean;
}

export interface WalkEntry {
  /** Relative to the walk's start, joined with "/". */
  readonly relative: string;
  /** A place path. */
  readonly absolute: string;
  /** A link to a folder is a "file". */
  readonly kind: 'folder' | 'file';
  readonly size: number | null;
  /** ISO 8601, in UTC. */
  readonly modifiedAt: string | null;
  readonly link: boolean;
  readonly regular: boolean;
}

export const GIT_FOLDER = '.git';

/** A walk lists these folders and never enters them. */
export const SKIPPED_FOLDERS: readonly string[] = [GIT_FOLDER, 'node_modules'];

/** The order of the names of one level. */
export const compareNames = (a: string, b: string) => a.localeCompare(b);

/** Letter case is ignored on every system: where the file system ignores it, `.GIT/config` is git's own file. */
export const passesGitFolder = (relative: string) => relative.toLowerCase().split('/').includes(GIT_FOLDER);

/** Joins two relative paths, the first of which may be empty. */
export const below = (folder: string, relative: string) =>
  folder === '' ? relative : `${folder}/${relative}`;
