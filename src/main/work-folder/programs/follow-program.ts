import type { ChildProcess } from 'node:child_process';
import { StringDecoder } from 'node:string_decoder';
import type { ProgramHost } from './program-host';
import type { StartedProgram } from './started-program';

/** How long the output may stay open after the program has exited. */
export const CLOSE_GRACE_MS = 1_000;

export interface ProgramEnd {
  /** Null when a signal ended the program, or it never ran. */
  readonly exitCode: number | null;
  /** Set when the program could not be started. */
  readonly error?: Error;
}

/** Neither promise ever fails. */
export interface RunningProgram {
  /** Settles when the process is gone. Some of its output may still come. */
  readonly exited: Promise<ProgramEnd>;
  /** Settles when no more output comes. */
  readonly ended: Promise<ProgramEnd>;
  stop(): void;
}

export interface OutputListeners {
  stdout(bytes: Buffer): void;
  stderr(bytes: Buffer): void;
}

/**
 * Starts a program and follows it to its end.
 *
 * A process that the program left behind can hold the output open for ever. So once the program has exited or been
 * stopped, the output gets `CLOSE_GRACE_MS` to close; then whatever is left is stopped, and the output is closed here.
 */
export function followProgram(
  host: ProgramHost,
  started: StartedProgram,
  output: OutputListeners,
): RunningProgram {
  let child: ChildProcess;
  try {
    child = host.spawn(started.program, started.args, started.options);
  } catch (error) {
    const end = Promise.resolve({ exitCode: null, error: error as Error });
    return { exited: end, ended: end, stop: () => {} };
  }

  let hasEnded = false;
  let clearGrace: (() => void) | undefined;
  let settleEnded: (end: ProgramEnd) => void;
  const ended = new Promise<ProgramEnd>((resolve) => (settleEnded = resolve));
  const exited = new Promise<ProgramEnd>((resolve) => {
    child.on('exit', (exitCode) => resolve({ exitCode }));
    child.on('error', (error) => resolve({ exitCode: null, error }));
  });

  function end(how: ProgramEnd): void {
    hasEnded = true;
    clearGrace?.();
    child.stdout?.destroy();
    child.stderr?.destroy();
    settleEnded(how);
  }

  function startGrace(): void {
    if (hasEnded) return;
    clearGrace ??= host.timers.after(CLOSE_GRACE_MS, () => {
      stop();
      end({ exitCode: child.exitCode });
    });
  }

  function stop(): void {
    // After its end, the process id may belong to somebody else.
    if (hasEnded) return;
    const stopping = started.stop(child);
    if (!stopping) return startGrace();
    host.stopsUnderWay.add(stopping);
    void stopping.then(() => {
      host.stopsUnderWay.delete(stopping);
      startGrace();
    });
  }

  // A broken pipe only ends the output. Without a listener it would throw in the main process.
  child.stdout?.on('data', (bytes: Buffer) => output.stdout(started.takeOutput(bytes))).on('error', () => {});
  child.stderr?.on('data', output.stderr).on('error', () => {});
  child.on('exit', startGrace);
  child.on('error', (error) => end({ exitCode: null, error }));
  child.on('close', (exitCode) => end({ exitCode }));
  return { exited, ended, stop };
}

/** Like `followProgram`, with both streams read as UTF-8. A character that two pieces share arrives whole. */
export function followProgramText(
  host: ProgramHost,
  started: StartedProgram,
  onText: (text: string, stream: keyof OutputListeners) => void,
): RunningProgram {
  const stdout = new StringDecoder('utf8');
  const stderr = new StringDecoder('utf8');
  const program = followProgram(host, started, {
    stdout: (bytes) => onText(stdout.write(bytes), 'stdout'),
    stderr: (bytes) => onText(stderr.write(bytes), 'stderr'),
  });
  const ended = program.ended.then((end) => {
    onText(stdout.end(), 'stdout');
    onText(stderr.end(), 'stderr');
    return end;
  });
  return { ...program, ended };
}
