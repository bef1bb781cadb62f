/*
 * Answers the folder requests that list what can be recorded, start a recording and stop one. A
 * start checks permission, a running recording, the target path and the source in turn, and hands
 * over to the shared recordings only when all of that holds, so a refusal here creates no file and
 * opens no window. Listing and starting use the same display order and the same window filter, so
 * a number or id from the list fits a later start.
 */
import type { FolderInput } from '@velmora/core/work-folder/folder-request-kinds';
import { CANCELLED, done, failedWith, refused } from '../../signed-requests/request-answers';
import type { Git } from '../git/create-git';
import { entersGitFolder } from '../git/git-folder';
import { folderKind, kindWithoutFiles } from '../runner/folder-kind';
import type { RecordingInput } from './held-recording';
import { COMPUTER_RECORDING_FILES, PART_ENDING } from './recording-file';
import type { ScreenRecordings } from './screen-recordings';
import type { ScreenSources } from './screen-sources';

export const listWindows = (sources: ScreenSources) =>
  folderKind('list_windows', async () => {
    if (!(await sources.askAllowed())) return refused('screen_not_allowed');
    const windows = (await recordableWindows(sources)).filter(({ name }) => name.trim() !== '');
    return done({
      screens: sources.displays().map(({ width, height }, index) => ({ number: index + 1, width, height })),
      windows: windows.map(({ id, name }) => ({ id, title: name })),
    });
  });

/** A recording continues after its request has ended. Once it has started, no cancel, expiry or reload stops it. */
export const startRecording = (recordings: ScreenRecordings, sources: ScreenSources, git: Git) =>
  folderKind('start_recording', async (input, place, signal) => {
    if (!(await sources.askAllowed())) return refused('screen_not_allowed');
    if (recordings.busy()) return refused('recording_busy');

    const resolved = await place.resolveInside(input.path, { mustExist: false });
    if (!resolved.ok) return refused(resolved.reason);
    if (await entersGitFolder(git, place, resolved.path)) return refused('git_folder');
    const filePath = place.fileSystemPath(resolved.path);
    // Checks only the final name. The `.part` name is checked when that file is created.
    if (await COMPUTER_RECORDING_FILES.exists(filePath)) return refused('exists');

    const source = await sourceOf(input, sources);
    if (!source) return refused('source_gone');
    // The last point at which a cancel counts. Nothing is awaited between this check and the
    // start.
    if (signal.aborted) return CANCELLED;

    const started = await recordings.start({
      ...source,
      owner: input.conversation_id,
      subtask: input.subtask_id,
      path: input.path,
      filePath,
      // The open file has the `.part` name until it is saved, so the ending is added before the
      // paths are compared.
      isPartFile: (file) => place.isOpenAt(file, resolved.path + PART_ENDING),
      mostSeconds: input.most_seconds,
      mostBytes: input.most_bytes,
      frames: input.frames,
      bits: input.bits,
      mostWidth: input.most_width,
      mostHeight: input.most_height,
    });
    return started.ok ? done(started.value) : refused(started.reason);
  });

export const stopRecording = (recordings: ScreenRecordings) =>
  kindWithoutFiles('stop_recording', async (input) => {
    const stopped = await recordings.stop(input.conversation_id, input.subtask_id, 'agent');
    if (stopped.ok) return done(stopped.value);
    // A failed save carries a message that tells where the written part is, so it is passed on
    // instead of a bare reason.
    return stopped.reason === 'not_saved' ? failedWith(stopped.message) : refused(stopped.reason);
  });

async function sourceOf(
  { screen, window }: FolderInput<'start_recording'>,
  sources: ScreenSources,
): Promise<Pick<RecordingInput, 'sourceId' | 'source' | 'displayId'> | null> {
  if (screen === null) {
    const found = (await recordableWindows(sources)).find(({ id }) => id === window);
    return found ? { sourceId: found.id, source: found.name, displayId: null } : null;
  }

  const screens = (await sources.sources(['screen'])).filter(({ id }) => id.startsWith('screen:'));
  const displays = sources.displays();
  // Screen numbers start at 1, as in the list. With two displays, screen 3 gives undefined here
  // and the start is refused.
  const display = displays[screen - 1];
  if (!display) return null;
  // Some systems do not tell which display a source is. With a single screen, that is clear anyway.
  const isTheOnlyOne = displays.length === 1 && screens.length === 1;
  // A source names its display as a string and a display has a number as its id, so '7' is
  // compared with String(7).
  const found = screens.find(
    ({ displayId }) => displayId === String(display.id) || (isTheOnlyOne && displayId === ''),
  );
  return found ? { sourceId: found.id, source: `螢幕 ${screen}`, displayId: display.id } : null;
}

async function recordableWindows(sources: ScreenSources) {
  const listed = await sources.sources(['window']);
  // Leaves out the app's own overlays, so that the recording bar can be neither listed nor
  // recorded.
  const own = sources.ownOverlayIds();
  return listed.filter(({ id }) => id.startsWith('window:') && !own.includes(id));
}
