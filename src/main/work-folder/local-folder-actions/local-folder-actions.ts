/*
 * Answers the coding app's requests about a local folder: git status, diffs, branches, commits and
 * pushes, file views, running commands and recordings. An action on a folder goes through
 * `inPicked`, which looks the folder up in `places`, runs the action's function on the place it
 * gets, and puts git's own words into the message of a failure. The actions on commands and
 * recordings take a conversation id instead and skip that lookup. One git object, built on `host`,
 * serves all the git actions.
 */
import type { LocalFolderActions, RunningRecording } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import type { BackgroundCommands } from '../commands/background-commands';
import { createGit } from '../git/create-git';
import type { FolderPlace } from '../places/folder-place';
import type { FolderPlaces } from '../places/folder-places';
import type { ProgramHost } from '../programs/program-host';
import { makeBranch, readBranches, switchBranch } from './branches';
import { commitAll } from './commit-all';
import { listLevel, readForViewing } from './folder-views';
import { pullRequestAddressOf, pushBranch } from './git-steps';
import { plainGitWords } from '../git/plain-git-words';
import { readChanges } from './read-changes';
import { readDiff } from './read-diff';

/** The functions of the Screen Recordings that the actions use. */
export interface ConversationRecordings {
  runningOf(conversationId: string): RunningRecording | null;
  /** Settles when the file is saved, or at once if nothing is being recorded. */
  stopRunning(conversationId: string): Promise<unknown>;
}

export interface LocalFolderActionsParts {
  readonly places: Pick<FolderPlaces, 'ofAction'>;
  readonly host: ProgramHost;
  readonly backgroundCommands: Pick<BackgroundCommands, 'list' | 'stop'>;
  readonly screenRecordings: ConversationRecordings;
  /**
   * Only `pullRequestAddress` needs this.
   */
  readonly gitHubBase: string;
}

/** Creates the actions that the coding app requests directly from the main process, without the site. */
export function createLocalFolderActions(parts: LocalFolderActionsParts): LocalFolderActions {
  const { places, host, backgroundCommands, screenRecordings, gitHubBase } = parts;
  const git = createGit({ host });

  async function inPicked<Value>(
    folder: LocalFolderPlace,
    work: (place: FolderPlace) => Promise<LocalFolderAnswer<Value>>,
  ): Promise<LocalFolderAnswer<Value>> {
    const place = await places.ofAction(folder);
    // A refused folder ends the action here, so `work` never gets a place that `places` did not
    // return.
    if (!place.ok) return place;
    const answer = await work(place.value);
    // Successes, and failures without git's words, pass through unchanged.
    if (answer.ok || !('gitSays' in answer) || typeof answer.gitSays !== 'string') return answer;
    // The failure is rebuilt with only a reason and a message, so `gitSays` itself does not reach
    // the app. With the message "A" and words that become "B", the result is "A", a line break,
    // and "B" after the Chinese label. Without a message it is just "B".
    const { reason, message, gitSays } = answer;
    const says = plainGitWords(gitSays);
    return { ok: false, reason, message: message === undefined ? says : `${message}\ngit 的說明：${says}` };
  }

  return {
    changes: (folder) => inPicked(folder, (place) => readChanges(git, place)),
    diffOf: (folder, relativePath) => inPicked(folder, (place) => readDiff(git, place, relativePath)),
    branches: (folder) => inPicked(folder, (place) => readBranches(git, place)),
    switchBranch: (folder, name) => inPicked(folder, (place) => switchBranch(git, place, name)),
    makeBranch: (folder, name) => inPicked(folder, (place) => makeBranch(git, place, name)),
    commitAll: (folder, message, shownPaths) =>
      inPicked(folder, (place) => commitAll(git, place, message, shownPaths)),
    push: (folder) => inPicked(folder, (place) => pushBranch(git, place)),
    pullRequestAddress: (folder) => inPicked(folder, (place) => pullRequestAddressOf(git, place, gitHubBase)),
    // This and `readForViewing` get only the place, without git.
    listLevel: (folder, relativePath) => inPicked(folder, (place) => listLevel(place, relativePath)),
    readForViewing: (folder, relativePath) =>
      inPicked(folder, (place) => readForViewing(place, relativePath)),

    async listBackgroundCommands(conversationId) {
      // Ended commands are only kept for the agent. The side panel shows the running ones.
      return { ok: true, value: backgroundCommands.list(conversationId).filter(({ running }) => running) };
    },
    async stopBackgroundCommand(conversationId, id) {
      // This must be read before the stop. Afterwards the command may be listed as ended, and a
      // stop that worked would be answered with `no_such_command`. The conversation's own list is
      // searched, so an id from another conversation counts as not running.
      const wasRunning = backgroundCommands.list(conversationId).some((row) => row.id === id && row.running);
      const stopped = backgroundCommands.stop(id, conversationId, 'person');
      // An ended command is only kept for the agent, so for the person there is nothing to stop.
      return stopped.ok && wasRunning ? stopped : { ok: false, reason: 'no_such_command' };
    },
    // `runningOf` answers at once, and `async` wraps its value in the promise that the app
    // expects.
    runningRecording: async (conversationId) => screenRecordings.runningOf(conversationId),
    stopRecording: (conversationId) => screenRecordings.stopRunning(conversationId),
  };
}
