import type { ChildProcess } from 'node:child_process';
import type { Readable } from 'node:stream';
import { StringDecoder } from 'node:string_decoder';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { startInFolder } from '../places/open-folder';
import type { ProgramHost } from './program-host';
import type { StartedProgram } from './started-program';

/** How long the output may stay open after the program has exited. */
export const CLOSE_GRACE_MS = 1_000;
/** Enough turns of the event loop to read a full pipe. A process that writes for ever gets no more. */
const MOST_LAST_TURNS = 100;
/** A stream may need a turn before it continues to read. */
const QUIET_TURNS = 3;

export interface ProgramEnd {
  /** Null if a signal ended the program, or it never ran. */
  readonly exitCode: number | null;
  /** Set if the program could not be started. */
  readonly error?: Error;
  /** Set if the output was closed by this function before its end. */
  readonly outputCut?: true;
}

/** Neither promise ever fails. */
export interface RunningProgram {
  /** Settles when the process has ended. Some of its output may still arrive. */
  readonly exited: Promise<ProgramEnd>;
  /** Settles when no more output will arrive. */
  readonly ended: Promise<ProgramEnd>;
  /** Has no effect once the program has ended: what it has left open belongs to the person. */
  stop(): void;
}

export interface OutputListeners {
  stdout(bytes: Buffer): void;
  stderr(bytes: Buffer): void;
}

/**
 * Starts a program and follows it to its end.
 *
 * A process that the program left running can keep the output open for ever. So after the program has exited or was
 * stopped, the output has `CLOSE_GRACE_MS` to close. Then the remaining processes are stopped, and the output is
 * closed here.
 */
export function followProgram(
  host: ProgramHost,
  started: StartedProgram,
  output: OutputListeners,
): RunningProgram {
  let child: ChildProcess;
  try {
    const { program, args, options, realFolder } = started;
    child =
      realFolder === undefined
        ? host.spawn(program, args, options)
        : startInFolder(realFolder, (cwd) => host.spawn(program, args, { ...options, cwd }));
  } catch (error) {
    const end = Promise.resolve({ exitCode: null, error: error as Error });
    return { exited: end, ended: end, stop: () => {} };
  }

  let hasEnded = false;
  let piecesRead = 0;
  let clearGrace: (() => void) | undefined;
  let settleEnded: (end: ProgramEnd) => void;
  const ended = new Promise<ProgramEnd>((resolve) => (settleEnded = resolve));
  const exited = new Promise<ProgramEnd>((resolve) => {
    child.on('exit', (exitCode) => resolve({ exitCode }));
    child.on('error', (error) => resolve({ exitCode: null, error }));
  });
  if (child.pid !== undefined) started.watch?.(child, ended);

  function end(how: ProgramEnd): void {
    if (hasEnded) return;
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
      void readWhatWaits().then(() => end({ exitCode: child.exitCode, outputCut: true }));
    });
  }

  /** On a busy computer, the grace period can be over before this process has read the pipe at all. */
  async function readWhatWaits(): Promise<void> {
    let quietTurns = 0;
    for (let turn = 0; !hasEnded && quietTurns < QUIET_TURNS && turn < MOST_LAST_TURNS; turn++) {
      const before = piecesRead;
      await nextTurn();
      quietTurns = piecesRead === before ? quietTurns + 1 : 0;
    }
  }

  function stop(): void {
    if (hasEnded) return;
    const stopping = started.stop(child);
    if (!stopping) return startGrace();
    host.stopsUnderWay.add(stopping);
    void stopping.then(() => {
      host.stopsUnderWay.delete(stopping);
      startGrace();
    });
  }

  function read(stream: Readable | null, listener: (bytes: Buffer) => void): void {
    stream?.on('data', (bytes: Buffer) => {
      piecesRead++;
      listener(bytes);
      // A program that writes without end must not fill each turn of the event loop with dozens of pieces.
      stream.pause();
      setImmediate(() => stream.resume());
    });
    // A broken pipe only ends the output. Without a listener, its error would be thrown in the main process.
    stream?.on('error', () => {});
  }
  read(child.stdout, (bytes) => output.stdout(started.takeOutput(bytes)));
  read(child.stderr, output.stderr);
  child.on('exit', startGrace);
  child.on('error', (error) => end({ exitCode: null, error }));
  child.on('close', (exitCode) => end({ exitCode }));
  return { exited, ended, stop };
}

/**
 * Like `followProgram`, with both streams decoded as UTF-8. A character that is split between two pieces is decoded
 * correctly.
 */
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
