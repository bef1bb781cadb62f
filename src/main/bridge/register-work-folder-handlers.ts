/*
 * Connects the pages' requests about the computer, its folders and the work done in them to the
 * objects that carry them out. Values from a page pass through the argument checks first, and a
 * failed check throws before any action starts. Stopping work can involve several objects, and
 * there the order matters: the runner that could still start something is stopped before what
 * already runs. The requests on a given local folder are registered by a second function.
 */
import type { LocalFolderActions } from '@velmora/core/platform/local-folder-actions';
import type { BuiltInBrowserBridgeParts } from '../built-in-browser/built-in-browser-start';
import type { WorkFolderBridgeParts } from '../work-folder/work-folder-bridge-parts';
import { signedRequestOf, textOf, textsOf } from './argument-checks';
import type { Answer, WindowOfSender } from './bridge-answer';
import {
  conversationWorkOf,
  folderOf,
  folderOfPerson,
  foldersOfPerson,
  folderToMakeOf,
  pickPlaceOf,
  shownPathsOf,
} from './folder-argument-checks';

export function registerWorkFolderHandlers(
  answer: Answer,
  windowOfSender: WindowOfSender,
  parts: WorkFolderBridgeParts & Pick<BuiltInBrowserBridgeParts, 'browserRunner'>,
): void {
  const { computer, folderPicking, folderRunner, backgroundCommands, screenRecordings, folderForgetting } =
    parts;

  answer('describeComputer', () => computer.describe());
  // Positive if the site's clock is ahead: with the site at 12:00:05 and this computer at
  // 12:00:00, the result is 5000. `Date.now()` is read after the await, so the time spent waiting
  // for the site's clock is not counted as a difference.
  answer('siteAheadMs', async () => (await parts.siteClock.now()) - Date.now());

  answer('wslDistributions', () => folderPicking.distributions());
  answer('pickFolder', (place, sender) => folderPicking.pick(windowOfSender(sender), pickPlaceOf(place)));
  answer('makeFolder', (value) => {
    // Name and place are both checked before `make` runs, so a bad place leaves no folder behind.
    const { name, place } = folderToMakeOf(value);
    return folderPicking.make(name, place);
  });
  answer('defaultFolder', () => folderPicking.defaultFolder());

  answer('carryOutFolderRequest', (signed, sender) => folderRunner.carryOut(signedRequestOf(signed), sender));
  answer('cancelFolderRequest', (id) => folderRunner.cancel(textOf(id)));
  answer('stopFolderWork', (value) => {
    const work = conversationWorkOf(value);
    // Runs with or without a folder, so a reply is stopped here too. It comes before the commands
    // are stopped, as in `stopAllBackgroundCommands`.
    folderRunner.stopWork(work);
    // Only the work of Subtasks has a folder. Stopping a mere reply ends no Background Command.
    if (work.folder) backgroundCommands.stopAllOf(work.conversationId, 'stop_work');
  });

  // Every sign-in and sign-out calls these two, so that nothing that the previous person started keeps running.
  answer('stopAllBackgroundCommands', () => {
    // A request that is still being checked must not start its command afterwards.
    folderRunner.cancelAll();
    // The browser's requests are cancelled along with those of the folders, although the channel's
    // name speaks of commands alone. This is why the function needs `browserRunner` besides the
    // work folder's parts.
    parts.browserRunner.cancelAll();
    backgroundCommands.stopAll(null);
  });
  answer('stopAllScreenRecordings', () => screenRecordings.stopAll());

  answer('forgetFolder', (value) => {
    const { folder, person } = folderOfPerson(value);
    return folderForgetting.forget(folder, person);
  });
  answer('keepHeldFolders', (value) => {
    // The whole list is checked before `keepHeld` sees it, so one malformed folder fails the
    // request and no partial list is used.
    const { folders, person } = foldersOfPerson(value);
    return folderForgetting.keepHeld(folders, person);
  });

  registerLocalFolderHandlers(answer, parts.localFolder);
}

/**
 * Most of these requests carry the folder in the field `folder` and further texts beside it, so
 * the same value is read once by `folderOf` and again by `field`.
 */
function registerLocalFolderHandlers(answer: Answer, actions: LocalFolderActions): void {
  // Reads a single text field. `Name` keeps the literal field name, so a call such as
  // `field(value, 'message')` is typed by that field.
  const field = <Name extends string>(value: unknown, name: Name) => textsOf(value, [name])[name];

  answer('localFolderChanges', (value) => actions.changes(folderOf(value)));
  answer('localFolderDiff', (value) => actions.diffOf(folderOf(value), field(value, 'relativePath')));
  answer('localFolderBranches', (value) => actions.branches(folderOf(value)));
  answer('localFolderSwitchBranch', (value) => actions.switchBranch(folderOf(value), field(value, 'name')));
  answer('localFolderMakeBranch', (value) => actions.makeBranch(folderOf(value), field(value, 'name')));
  // The arguments are evaluated from left to right before the call, so a bad folder, message or
  // path list means that nothing is committed.
  answer('localFolderCommit', (value) =>
    actions.commitAll(folderOf(value), field(value, 'message'), shownPathsOf(value)),
  );
  answer('localFolderPush', (value) => actions.push(folderOf(value)));
  answer('localFolderPullRequestAddress', (value) => actions.pullRequestAddress(folderOf(value)));
  answer('localFolderListLevel', (value) => actions.listLevel(folderOf(value), field(value, 'relativePath')));
  answer('localFolderReadForViewing', (value) =>
    actions.readForViewing(folderOf(value), field(value, 'relativePath')),
  );

  // From here on, the conversation identifies what is meant, and no folder is read.
  answer('localFolderListBackground', (value) =>
    actions.listBackgroundCommands(field(value, 'conversationId')),
  );
  answer('localFolderStopBackground', (value) =>
    actions.stopBackgroundCommand(field(value, 'conversationId'), field(value, 'id')),
  );
  answer('localFolderRunningRecording', (value) => actions.runningRecording(field(value, 'conversationId')));
  answer('localFolderStopRecording', (value) => actions.stopRecording(field(value, 'conversationId')));
}
