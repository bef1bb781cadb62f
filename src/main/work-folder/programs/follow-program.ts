import type { ChildProcess } from 'node:child_process';
import { StringDecoder } from 'node:string_decoder';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { startInFolder } from '../places/open-folder';
import type { ProgramHost } from './program-host';
import type { StartedProgram } from './started-program';

/** How long the output may stay open after the program has exited. */
export const CLOSE_GRACE_MS = 1_000;
/** Enough turns to read a full pipe. A process that writes for ever gets no more. */
const MOST_LAST_TURNS = 100;
/** A stream may need a turn to begin reading again. */
const QUIET_TURNS = 3;

export interface ProgramEnd {
  /** Null when a signal ended the program, or it never ran. */
  readonly exitCode: number | null;
  /** Set when the program could not be started. */
  readonly error?: Error;
  /** Set when the output was closed here, before its end. */
  readonly outputCut?: true;
}

/** Neither promise ever fails. */
export interface RunningProgram {
  /** Settles when the process is gone. Some of its output may still come. */
  readonly exited: Promise<ProgramEnd>;
  /** Settles when no more output comes. */
  readonly ended: Promise<ProgramEnd>;
  /** After the end, this stops what the program left behind, where that can be found. */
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

  function end(how: ProgramEnd): void {
    if (hasEnded) return;
    hasEnded = true;
    clearGrace?.();
    child.stdout?.destroy();
    child.stderr?.destroy();
    settleEnded(how);
    if (!started.left || how.error) return;
    // Until the answer comes, a stop must assume that processes were left behind.
    host.leftBehind.add(stop);
    void started.left(child).then((isLeft) => isLeft || host.leftBehind.delete(stop));
  }

  function startGrace(): void {
    if (hasEnded) return;
    clearGrace ??= host.timers.after(CLOSE_GRACE_MS, () => {
      stop();
      void readWhatWaits().then(() => end({ exitCode: child.exitCode, outputCut: true }));
    });
  }

  /** On a busy computer, the grace can be over before this process came to read the pipe at all. */
  async function readWhatWaits(): Promise<void> {
    let quietTurns = 0;
    for (let turn = 0; !hasEnded && quietTurns < QUIET_TURNS && turn < MOST_LAST_TURNS; turn++) {
      const before = piecesRead;
      await nextTurn();
      quietTurns = piecesRead === before ? quietTurns + 1 : 0;
    }
  }

  function stop(): void {
    if (hasEnded && !host.leftBehind.delete(stop)) return;
    const stopping = started.stop(child);
    if (!stopping) return startGrace();
    host.stopsUnderWay.add(stopping);
    void stopping.then(() => {
      host.stopsUnderWay.delete(stopping);
      startGrace();
    });
  }

  // A broken pipe only ends the output. Without a listener it would throw in the main process.
  const heard = (listener: (bytes: Buffer) => void) => (bytes: Buffer) => {
    piecesRead++;
    listener(bytes);
  };
  child.stdout
    ?.on(
      'data',
      heard((bytes) => output.stdout(started.takeOutput(bytes))),
    )
    .on('error', () => {});
  child.stderr?.on('data', heard(output.stderr)).on('error', () => {});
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
