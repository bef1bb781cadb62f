import { randomUUID } from 'node:crypto';
import type { FolderInput } from '@velmora/core/work-folder/folder-request-kinds';
import type { FolderPlace } from '../places/folder-place';
import { followProgramText, type RunningProgram } from '../programs/follow-program';
import type { ProgramHost } from '../programs/program-host';
import { type BackgroundOutput, createBackgroundOutput } from './background-output';

/** Who stopped a command. Null if nobody did, or if the program quit or the person signed out. */
export type EndedBy = 'time_limit' | 'agent' | 'stop_work' | 'person' | null;

export type BackgroundInput = FolderInput<'start_background'>;

/**
 * One Background Command. Its state goes from "running" to "ended", with "stopping" between them if somebody stops
 * it.
 */
export interface HeldCommand {
  readonly id: string;
  /** The key of the place in which it runs. */
  readonly placeKey: string;
  /** The id of its Coding Conversation. */
  readonly owner: string;
  readonly command: string;
  /** The folder as the request named it. */
  readonly folder: string;
  readonly startedAt: number;
  readonly program: RunningProgram;
  readonly output: BackgroundOutput;
  state: 'running' | 'stopping' | 'ended';
  exitCode: number | null;
  endedBy: EndedBy;
}

/** Starts a command, which is stopped at its time limit. */
export function holdCommand(
  host: ProgramHost,
  place: FolderPlace,
  folderPath: string,
  input: BackgroundInput,
): HeldCommand {
  const output = createBackgroundOutput();
  const held: HeldCommand = {
    id: randomUUID(),
    placeKey: place.key,
    owner: input.conversation_id,
    command: input.command,
    folder: input.folder,
    startedAt: host.timers.now(),
    program: followProgramText(host, place.commands.shellCommand(input.command, folderPath), output.add),
    output,
    state: 'running',
    exitCode: null,
    endedBy: null,
  };
  const clearLimit = host.timers.after(input.most_seconds * 1000, () => stopHeld(held, 'time_limit'));
  void held.program.exited.then(({ exitCode }) => {
    held.state = 'ended';
    held.exitCode = exitCode;
    clearLimit();
  });
  return held;
}

/**
 * Returns false for a command that has ended or is already being stopped. Only the first stop sets who stopped it.
 */
export function stopHeld(held: HeldCommand, endedBy: EndedBy): boolean {
  const stops = held.state === 'running';
  if (stops) {
    held.state = 'stopping';
    held.endedBy = endedBy;
  }
  // A shell that has just exited is stopped too, because a process that it started may still run.
  if (stops || held.state === 'ended') held.program.stop();
  return stops;
}
