/*
 * Assembles the main process's Work Folder parts into one object. The computer and recording parts
 * arrive already started; the places, the runner of signed requests, the picking, the local
 * actions and the forgetting are built on top of them. The runner and the coding app's local
 * actions get the same places, Background Commands and recordings, so what one side starts is
 * visible to the other and can be stopped there. No state is kept here beyond these shared
 * objects.
 */
import { homedir } from 'node:os';
import type { LocalFolderActions } from '@velmora/core/platform/local-folder-actions';
import { GITHUB_BASE } from '@velmora/core/work-folder/github-repository';
import type { DesktopShell } from '../desktop-shell/desktop-shell';
import type { SiteClock } from '../signed-requests/site-clock';
import type { SignedRequestRunner } from '../signed-requests/signed-request-runner';
import type { BackgroundCommands } from './commands/background-commands';
import type { ComputerIdentity } from './computer/computer-identity';
import {
  type ConversationRecordings,
  createLocalFolderActions,
} from './local-folder-actions/local-folder-actions';
import { createEnvironmentFolders, type EnvironmentFolders } from './picking/environment-folders';
import { createFolderForgetting, type FolderForgetting } from './picking/folder-forgetting';
import { createFolderPicking, type FolderPicking } from './picking/folder-picking';
import { createFolderPlaces } from './places/folder-places';
import type { ScreenRecordings } from './recording/screen-recordings';
import type { ScreenRecording } from './recording/start-screen-recording';
import { checkFolderRequest } from './runner/check-folder-request';
import { folderKinds } from './runner/folder-kinds';
import { createFolderRunner } from './runner/folder-runner';
import { runMatchInAWorker } from './search/run-match-in-a-worker';
import type { ComputerParts } from './start-computer';

/** The parts that respond to the pages' requests about the Work Folder. */
export interface WorkFolderBridgeParts {
  readonly computer: ComputerIdentity;
  readonly siteClock: SiteClock;
  /**
   * Merged from three sources by object spread, so a method name that two of them shared would
   * silently keep only the later one.
   */
  readonly folderPicking: FolderPicking & EnvironmentFolders & { distributions(): Promise<string[]> };
  readonly folderRunner: SignedRequestRunner;
  readonly backgroundCommands: BackgroundCommands;
  /**
   * Takes no reason, because `workFolderBridgeParts` already binds 'program_closed' to it.
   */
  readonly screenRecordings: { stopAll(): Promise<void> };
  readonly localFolder: LocalFolderActions;
  readonly folderForgetting: FolderForgetting;
}

export interface WorkFolderOptions {
  readonly shell: Pick<DesktopShell, 'boxes'>;
  readonly computer: ComputerParts;
  readonly recording: ScreenRecording;
  /** The built file of the search worker. */
  readonly searchWorker: string;
  /**
   * If absent, `GITHUB_BASE` applies. The value goes to both the runner's kinds and the local
   * actions, so both use the same base.
   */
  readonly gitHubBase?: string | undefined;
  /** The folder in which the Environments' folders are created. */
  readonly home?: string | undefined;
}

export function workFolderBridgeParts(options: WorkFolderOptions): WorkFolderBridgeParts {
  const { shell, searchWorker, gitHubBase = GITHUB_BASE, home = homedir() } = options;
  const {
    host,
    pickedFolders,
    wslDistributions,
    wslRunner,
    computer,
    siteKey,
    siteClock,
    backgroundCommands,
  } = options.computer;
  const { screenRecordings, screenSources } = options.recording;
  const places = createFolderPlaces({ pickedFolders, host });
  const runMatch = runMatchInAWorker(searchWorker);

  const folderRunner = createFolderRunner({
    places,
    kinds: folderKinds({
      host,
      runMatch,
      backgroundCommands,
      screenRecordings,
      screenSources,
      fetchUpload: fetch,
      gitHubBase,
    }),
    // The runner supplies the signed text and `ranIds`. This adds the site's key, the site's clock
    // and this computer's key, which is asked for anew at each check, so a request is judged by
    // the site's time and for this computer.
    async check(signed, ranIds) {
      const { key: computerKey } = await computer.describe();
      return checkFolderRequest(signed, { siteKey, siteClock, computerKey, ranIds });
    },
    timers: host.timers,
  });

  return {
    computer,
    siteClock,
    folderPicking: {
      distributions: wslDistributions.list,
      ...createFolderPicking({
        showOpenDialog: (window, dialog) => shell.boxes.pickFolder(window, dialog),
        pickedFolders,
        wslRunner,
      }),
      ...createEnvironmentFolders({ home, pickedFolders, wslRunner }),
    },
    folderRunner,
    backgroundCommands,
    screenRecordings: { stopAll: () => screenRecordings.stopAll('program_closed') },
    localFolder: createLocalFolderActions({
      places,
      host,
      backgroundCommands,
      screenRecordings: conversationRecordings(screenRecordings),
      gitHubBase,
    }),
    folderForgetting: createFolderForgetting({ pickedFolders, backgroundCommands, folderRunner }),
  };
}

/** The recordings as the coding app uses them: by conversation, and stopped by the person. */
function conversationRecordings(recordings: ScreenRecordings): ConversationRecordings {
  // Reads the running recordings at each call, so a caller gets the present state. The owner of a
  // recording is compared with the conversation's id; null means that this conversation has none
  // running.
  return {
    runningOf(conversationId) {
      const row = recordings.running().find(({ owner }) => owner === conversationId);
      return row ? { label: row.source, startedAt: row.startedAt, mostSeconds: row.mostSeconds } : null;
    },
    // The reason 'person' distinguishes this stop from the one at the program's end, which gives
    // 'program_closed'.
    stopRunning: (conversationId) => recordings.stopRunning(conversationId, null, 'person'),
  };
}
