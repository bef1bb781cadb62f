import type { WholeCommandRecord } from '@velmora/core/coding/command-records';
import type { BackgroundCommand } from '@velmora/core/platform/local-folder-actions';
import type { Commit } from '../../github/import-commits';

declare module '../../kit/feature' {
  interface SiteRows {
    sandboxFolders: SandboxFolderRow;
    sandboxCommands: SandboxCommandRow;
    pushRuns: PushRunRow;
    commandRecords: CommandRecordRow;
  }
}

/** The texts of a folder's files, by path. A text that holds a NUL stands for a binary file. */
export type Files = Commit['files'];

/** What a conversation's sandbox holds. Its id is the conversation's. */
export interface SandboxFolderRow {
  id: string;
  workFolderId: string;
  files: Files;
  /** "owner/name" of what it was cloned from. */
  origin: string | null;
  current: string;
  branches: Branch[];
  /** The Setup Script as it was when it last ran here. */
  ranScript: string;
}

export interface Branch {
  name: string;
  /** Oldest first. */
  commits: Commit[];
  /** How many of the commits the origin has. Null until the branch is first pushed. */
  pushed: number | null;
}

/** A Background Command that runs in a sandbox. */
export interface SandboxCommandRow extends BackgroundCommand {
  conversationId: string;
}

export interface PushRunRow {
  id: string;
  conversationId: string;
  state: 'pushing' | 'pushed' | 'failed';
  /** The upstream branch after a successful push, or git's message after a failed one. */
  words?: string;
}

export interface CommandRecordRow extends WholeCommandRecord {
  conversationId: string;
}
