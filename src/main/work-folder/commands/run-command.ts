/*
 * Finds the folder, starts the command there and passes its text to a kept output piece by piece,
 * so that memory stays bounded however much it writes. When the wait is over, the exit code and
 * the shortened output become the answer.
 */
import { CANCELLED, done, refused } from '../../signed-requests/request-answers';
import { folderInside } from '../places/folder-inside';
import { awaitEnd } from '../programs/await-end';
import { followProgramText } from '../programs/follow-program';
import type { ProgramHost } from '../programs/program-host';
import { folderKind } from '../runner/folder-kind';
import { createKeptOutput } from './kept-output';

/** Runs one command in the folder's shell, without input, and waits until it has ended. */
export function createRunCommand(host: ProgramHost) {
  return folderKind('run_command', async (input, place, signal) => {
    const folder = await folderInside(place, input.folder);
    if (!folder.ok) return refused(folder.reason);
    // The request may have been cancelled during the lookup, and then nothing may start.
    if (signal.aborted) return CANCELLED;

    const kept = createKeptOutput(input.most_output_characters);
    const command = followProgramText(
      host,
      place.commands.shellCommand(input.command, folder.path),
      kept.add,
    );
    const end = await awaitEnd(command, { seconds: input.seconds, signal, timers: host.timers });
    if (end.cancelled) return CANCELLED;
    if (end.error) throw end.error;
    // A command that ran out of time is also `done`, with the output it had written.
    return done({ exit_code: end.exitCode, ...kept.result(), timed_out: end.timedOut });
  });
}
