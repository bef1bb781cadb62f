/*
 * Builds the table from a kind's name to the code that carries it out, which the folder runner
 * uses to look up each request. Kinds that belong together get the same object: what
 * start_background starts can be read and stopped by its two siblings, and stop_recording finds
 * what start_recording began. For this the parts must live as long as the table, while the kinds
 * themselves are put together once per call.
 */
import { FOLDER_REQUEST_KINDS, type FolderKindWord } from '@velmora/core/work-folder/folder-request-kinds';
import type { BackgroundCommands } from '../commands/background-commands';
import { readBackground, startBackground, stopBackground } from '../commands/background-kinds';
import { createRunCommand } from '../commands/run-command';
import { createEditFile } from '../files/edit-file';
import { LIST_FILES } from '../files/list-files';
import { READ_FILE } from '../files/read-file';
import { createGit } from '../git/create-git';
import { createMakeBranch } from '../git/make-branch';
import { createGitClone } from '../github/git-clone';
import { createGitPush } from '../github/git-push';
import { READ_INSTRUCTIONS } from '../instructions/read-instructions';
import type { ProgramHost } from '../programs/program-host';
import { listWindows, startRecording, stopRecording } from '../recording/recording-kinds';
import type { ScreenRecordings } from '../recording/screen-recordings';
import type { ScreenSources } from '../recording/screen-sources';
import type { RunMatch } from '../search/run-match-in-a-worker';
import { searchFiles } from '../search/search-files';
import { uploadAsset } from '../upload/upload-asset';
import type { FolderKind } from './folder-kind';

export interface FolderKindsParts {
  readonly host: ProgramHost;
  /**
   * Passed in ready-made, because the worker version must first be given the path of its built
   * file.
   */
  readonly runMatch: RunMatch;
  readonly backgroundCommands: BackgroundCommands;
  /**
   * Holds the current recording and the results not yet fetched. A second instance would know
   * nothing of a recording started through the first.
   */
  readonly screenRecordings: ScreenRecordings;
  readonly screenSources: ScreenSources;
  readonly fetchUpload: typeof fetch;
  /** GitHub's origin. */
  readonly gitHubBase: string;
}

/** A new kind gets its name and arguments in `FOLDER_REQUEST_KINDS`. The type then requires its line here. */
export function folderKinds(parts: FolderKindsParts): Record<FolderKindWord, FolderKind> {
  const { host, backgroundCommands, screenRecordings, screenSources, gitHubBase: base } = parts;
  // Shared by the kinds that edit files, upload assets and start recordings.
  const git = createGit({ host });
  return {
    read_file: READ_FILE,
    edit_file: createEditFile(git),
    list_files: LIST_FILES,
    search_files: searchFiles(parts.runMatch, host.timers),
    read_instructions: READ_INSTRUCTIONS,
    upload_asset: uploadAsset(parts.fetchUpload, git),
    git_clone: createGitClone({ host, base }),
    git_push: createGitPush({ host, base }),
    make_branch: createMakeBranch({ host }),
    run_command: createRunCommand(host),
    start_background: startBackground(backgroundCommands),
    read_background: readBackground(backgroundCommands),
    stop_background: stopBackground(backgroundCommands),
    list_windows: listWindows(screenSources),
    start_recording: startRecording(screenRecordings, screenSources, git),
    stop_recording: stopRecording(screenRecordings),
  };
}

/**
 * Reads the names from the shared table, so they can be listed without building any parts. The
 * return type of folderKinds requires an entry for each of these names, so the list and the table
 * agree.
 */
export const carriedOutKinds = () => Object.keys(FOLDER_REQUEST_KINDS);
