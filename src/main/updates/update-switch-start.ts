import { rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { REOPEN_REQUEST, UPDATE_SWITCH_MARK } from './windows-installer';

export interface UpdateSwitchFiles {
  /** Returns when the file was last written, in milliseconds since the epoch. Undefined if it does not exist. */
  writtenAt(path: string): number | undefined;
  /** Creates an empty file. */
  write(path: string): void;
  remove(path: string): void;
}

export interface UpdateSwitchParts {
  readonly platform: string;
  readonly packaged: boolean;
  /** The folder of the program's executable. */
  readonly folder: string;
  readonly files: UpdateSwitchFiles;
  now(): number;
}

/** A mark older than this was left by a switch that was interrupted. */
const STALE_AFTER_MS = 360_000;

/**
 * Windows: if the program is started while an Update Switch moves its folder, it must not open any file there. So it
 * ends, and the switch opens the program afterwards. All of this is synchronous, so that it does not delay or reorder
 * a normal start.
 */
export function leaveStartToUpdateSwitch({
  platform,
  packaged,
  folder,
  files,
  now,
}: UpdateSwitchParts): boolean {
  if (platform !== 'win32' || !packaged) return false;
  const mark = join(folder, UPDATE_SWITCH_MARK);
  const request = join(folder, REOPEN_REQUEST);

  const writtenAt = files.writtenAt(mark);
  if (writtenAt === undefined) return false;
  if (now() - writtenAt > STALE_AFTER_MS) {
    files.remove(mark);
    files.remove(request);
    return false;
  }
  files.write(request);
  if (files.writtenAt(mark) !== undefined) return true;
  // The switch has ended meanwhile and did not notice this request.
  files.remove(request);
  return false;
}

export function startBelongsToUpdateSwitch(program: {
  platform: string;
  packaged: boolean;
  executablePath: string;
}): boolean {
  const { platform, packaged, executablePath } = program;
  return leaveStartToUpdateSwitch({
    platform,
    packaged,
    folder: dirname(executablePath),
    now: Date.now,
    files: {
      writtenAt: (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs,
      write: (path) => writeFileSync(path, ''),
      remove: (path) => rmSync(path, { force: true, recursive: true, maxRetries: 5 }),
    },
  });
}
