import type { LocalFolderAnswer } from './local-folder-answer';
import type { LocalFolderPlace } from './local-folder-place';

export type FolderChangeState = 'added' | 'changed' | 'deleted' | 'renamed' | 'conflicted';

/** A file that differs from the last commit. Paths are relative to the folder, joined by "/". */
export interface FolderChange {
  path: string;
  /** Of a rename whose former path lies in the folder. */
  previousPath?: string;
  state: FolderChangeState;
}

export interface FileDiff {
  path: string;
  text: string;
  binary: boolean;
  /** Whether the text is not the whole diff. */
  cut: boolean;
}

export interface FolderEntry {
  name: string;
  path: string;
  kind: 'folder' | 'file';
  /** A file's bytes. */
  size?: number;
}

export interface FolderLevel {
  entries: FolderEntry[];
  /** Whether the level holds more than the entries. */
  more: boolean;
}

export type ViewedFile =
  | { binary: false; text: string; encoding: 'utf-8' | 'big5'; size: number }
  | { binary: true; size: number };

export interface FolderBranches {
  current: string | null;
  /** The short commit that the folder stands on while it is on no branch. */
  detachedAt: string | null;
  branches: string[];
}

export interface BackgroundCommand {
  id: string;
  command: string;
  folder: string;
  /** ISO 8601. */
  startedAt: string;
  lastLines: string[];
}

export interface RunningRecording {
  /** What it records: a screen or a window by its name. */
  label: string;
  /** ISO 8601. */
  startedAt: string;
  mostSeconds: number;
}

/** What the program does by itself in a folder that the person picked in it. */
export interface LocalFolderActions {
  changes(folder: LocalFolderPlace): Promise<LocalFolderAnswer<FolderChange[]>>;
  diffOf(folder: LocalFolderPlace, relativePath: string): Promise<LocalFolderAnswer<FileDiff>>;
  branches(folder: LocalFolderPlace): Promise<LocalFolderAnswer<FolderBranches>>;
  switchBranch(folder: LocalFolderPlace, name: string): Promise<LocalFolderAnswer<null>>;
  makeBranch(folder: LocalFolderPlace, name: string): Promise<LocalFolderAnswer<null>>;
  /** Answers the new commit's short id. */
  commitAll(folder: LocalFolderPlace, message: string): Promise<LocalFolderAnswer<string>>;
  /** Answers the upstream that it pushed to. */
  push(folder: LocalFolderPlace): Promise<LocalFolderAnswer<string>>;
  pullRequestAddress(folder: LocalFolderPlace): Promise<LocalFolderAnswer<string>>;
  listLevel(folder: LocalFolderPlace, relativePath: string): Promise<LocalFolderAnswer<FolderLevel>>;
  readForViewing(folder: LocalFolderPlace, relativePath: string): Promise<LocalFolderAnswer<ViewedFile>>;
  listBackgroundCommands(conversationId: string): Promise<LocalFolderAnswer<BackgroundCommand[]>>;
  stopBackgroundCommand(conversationId: string, id: string): Promise<LocalFolderAnswer<unknown>>;
  runningRecording(conversationId: string): Promise<RunningRecording | null>;
  stopRecording(conversationId: string): Promise<unknown>;
}
