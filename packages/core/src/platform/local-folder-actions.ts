import type { LocalFolderAnswer } from './local-folder-answer';
import type { LocalFolderPlace } from './local-folder-place';

export type FolderChangeState = 'added' | 'changed' | 'deleted' | 'renamed' | 'conflicted';

/** A file that differs from the last commit. Paths are relative to the folder and use "/". */
export interface FolderChange {
  path: string;
  /** The former path of a renamed file, if it was in the same folder. */
  previousPath?: string;
  state: FolderChangeState;
}

/** Every path that a commit of these changes touches. */
export const pathsOfChanges = (changes: readonly FolderChange[]): string[] =>
  changes.flatMap(({ path, previousPath }) => (previousPath === undefined ? [path] : [previousPath, path]));

export interface FileDiff {
  path: string;
  text: string;
  binary: boolean;
  /** Whether the diff is incomplete. */
  cut: boolean;
}

export interface FolderEntry {
  name: string;
  path: string;
  kind: 'folder' | 'file';
  /** The size of a file in bytes. */
  size?: number;
}

export interface FolderLevel {
  entries: FolderEntry[];
  /** Whether there are more entries than these. */
  more: boolean;
}

export type ViewedFile =
  | { binary: false; text: string; encoding: 'utf-8' | 'big5'; size: number }
  | { binary: true; size: number };

export interface FolderBranches {
  current: string | null;
  /** The short id of the current commit if no branch is checked out, else null. */
  detachedAt: string | null;
  branches: string[];
}

export interface BackgroundCommand {
  id: string;
  command: string;
  folder: string;
  /** In ISO 8601. */
  startedAt: string;
  lastLines: string[];
}

export interface RunningRecording {
  /** The name of the recorded screen or window. */
  label: string;
  /** In ISO 8601. */
  startedAt: string;
  mostSeconds: number;
}

/** What the program can do in a local folder that the person has chosen. */
export interface LocalFolderActions {
  changes(folder: LocalFolderPlace): Promise<LocalFolderAnswer<FolderChange[]>>;
  diffOf(folder: LocalFolderPlace, relativePath: string): Promise<LocalFolderAnswer<FileDiff>>;
  branches(folder: LocalFolderPlace): Promise<LocalFolderAnswer<FolderBranches>>;
  switchBranch(folder: LocalFolderPlace, name: string): Promise<LocalFolderAnswer<null>>;
  makeBranch(folder: LocalFolderPlace, name: string): Promise<LocalFolderAnswer<null>>;
  /**
   * Returns the short id of the new commit. `shownPaths` are those of the changes that the person sees: if others would
   * be committed, nothing is, and the reason is `changes_differ`.
   */
  commitAll(
    folder: LocalFolderPlace,
    message: string,
    shownPaths?: readonly string[],
  ): Promise<LocalFolderAnswer<string>>;
  /** Returns the upstream branch. */
  push(folder: LocalFolderPlace): Promise<LocalFolderAnswer<string>>;
  pullRequestAddress(folder: LocalFolderPlace): Promise<LocalFolderAnswer<string>>;
  listLevel(folder: LocalFolderPlace, relativePath: string): Promise<LocalFolderAnswer<FolderLevel>>;
  readForViewing(folder: LocalFolderPlace, relativePath: string): Promise<LocalFolderAnswer<ViewedFile>>;
  listBackgroundCommands(conversationId: string): Promise<LocalFolderAnswer<BackgroundCommand[]>>;
  stopBackgroundCommand(conversationId: string, id: string): Promise<LocalFolderAnswer<unknown>>;
  runningRecording(conversationId: string): Promise<RunningRecording | null>;
  stopRecording(conversationId: string): Promise<unknown>;
}
