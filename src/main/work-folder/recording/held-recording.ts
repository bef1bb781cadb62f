import type { Timers } from '@velmora/core/time/timers';
import type { RecorderSettings } from '../../../shared/recorder-settings';
import type { RecorderWindow, RecorderWindows } from './recorder-windows';
import {
  createRecordingFile,
  type RecordingFile,
  type RecordingFiles,
  type RecordingPaths,
} from './recording-file';

/** The length of each piece that the page sends. A crash loses about this much of the recording. */
export const RECORDING_CHUNK_MS = 1_000;
/** How long a stop waits at most for the page's last piece. */
export const STOP_WAIT_MS = 5_000;

export interface RecordingInput extends RecordingPaths, Omit<RecorderSettings, 'chunkMs'> {
  /** The id of the conversation. */
  readonly owner: string;
  readonly subtask: string;
  /** What is recorded, as it is shown to the person: "螢幕 1" or a window's title. */
  readonly source: string;
  /** The recorded display, or null if a window is recorded. */
  readonly displayId: number | null;
  readonly mostSeconds: number;
  readonly mostBytes: number;
}

export type EndReason = 'agent' | 'person' | 'time_limit' | 'size_limit' | 'window_closed' | 'program_closed';

export type RecordingResult =
  | { ok: true; value: { path: string; bytes: number; seconds: number; ended_by: EndReason } }
  | { ok: false; reason: 'not_saved'; message: string };

export type RecordingStart =
  | { ok: true; value: { path: string; source: string; started_at: string } }
  | { ok: false; reason: 'exists' | 'cannot_record' };

export interface RunningRow extends Pick<
  RecordingInput,
  'owner' | 'subtask' | 'source' | 'displayId' | 'path' | 'mostSeconds'
> {
  /** ISO 8601. */
  readonly startedAt: string;
  readonly bytes: number;
}

/**
 * One recording, from its start to its saved file.
 *
 *   starting ─► recording ─► stopping ─► finishing ─► released
 *       │           └─ its stream ends ─────▲            ▲
 *       └─ no file, or a page that cannot record ────────┘
 */
export interface HeldRecording {
  readonly input: RecordingInput;
  /** Throws if the `.part` file cannot be created. */
  start(): Promise<RecordingStart>;
  /**
   * Stops the recording. If it is called several times, the first reason counts. Settles when the recording is
   * released, with null if it never started.
   */
  askStop(endedBy: EndReason): Promise<RecordingResult | null>;
  /** Null unless it is recording and nobody has asked it to stop. */
  row(): RunningRow | null;
}

export interface HeldRecordingParts {
  readonly makeWindow: RecorderWindows['make'];
  readonly files: RecordingFiles;
  readonly timers: Pick<Timers, 'now' | 'after'>;
  onChange(): void;
  /** Called before any stop settles. */
  onReleased(result: RecordingResult | null): void;
}

/** The state of a recording from the moment at which its page records. */
interface Run {
  readonly window: RecorderWindow;
  readonly file: RecordingFile;
  readonly startedAt: number;
  endedAt?: number;
  /** Cancels the time limit, or, after a stop, the wait for the page's last piece. */
  cancelTimer(): void;
}

export function holdRecording(input: RecordingInput, parts: HeldRecordingParts): HeldRecording {
  const { makeWindow, files, timers, onChange, onReleased } = parts;
  const { owner, subtask, source, displayId, path, mostSeconds, mostBytes } = input;
  let run: Run | undefined;
  let endedBy: EndReason | undefined;
  let hasPageEnded = false;
  let isFinishing = false;
  let bytes = 0;
  let isFull = false;

  let settle: (result: RecordingResult | null) => void;
  const released = new Promise<RecordingResult | null>((resolve) => (settle = resolve));
  function release(result: RecordingResult | null): void {
    onReleased(result);
    settle(result);
  }

  async function startRecorder(): Promise<RecordingStart> {
    const file = await createRecordingFile(files, input);
    if (!file) return { ok: false, reason: 'exists' };

    const { sourceId, mostWidth, mostHeight, frames, bits } = input;
    const window = makeWindow({ chunk: (piece) => take(file, piece), ended: pageEnded });
    if (
      !(await window.start({ sourceId, mostWidth, mostHeight, frames, bits, chunkMs: RECORDING_CHUNK_MS }))
    ) {
      window.close();
      await file.discard();
      return { ok: false, reason: 'cannot_record' };
    }

    const cancelTimer = timers.after(mostSeconds * 1000, () => void askStop('time_limit'));
    run = { window, file, startedAt: timers.now(), cancelTimer };
    // The page may have ended, or a stop may have been requested, while the recording started.
    if (hasPageEnded) void finish(run);
    else if (endedBy) stopRecorder(run);
    onChange();
    return { ok: true, value: { path, source, started_at: new Date(run.startedAt).toISOString() } };
  }

  function take(file: RecordingFile, piece: Uint8Array): void {
    if (isFinishing || isFull) return;
    isFull = bytes + piece.length >= mostBytes;
    if (bytes + piece.length <= mostBytes) {
      bytes += piece.length;
      // The reason given here is never shown. After a failed write the result is an error, which has no reason.
      file.append(piece, () => void askStop('size_limit'));
      onChange();
    }
    if (isFull) void askStop('size_limit');
  }

  function pageEnded(): void {
    hasPageEnded = true;
    if (run) void finish(run);
  }

  function askStop(reason: EndReason): Promise<RecordingResult | null> {
    if (!endedBy) {
      endedBy = reason;
      if (run) stopRecorder(run);
      onChange();
    }
    return released;
  }

  function stopRecorder(stopped: Run): void {
    stopped.endedAt = timers.now();
    stopped.cancelTimer();
    stopped.cancelTimer = timers.after(STOP_WAIT_MS, () => void finish(stopped));
    stopped.window.stop();
  }

  async function finish({
    window,
    file,
    startedAt,
    endedAt = timers.now(),
    cancelTimer,
  }: Run): Promise<void> {
    if (isFinishing) return;
    isFinishing = true;
    const ended_by = (endedBy ??= 'window_closed');
    cancelTimer();
    window.close();

    const saved = await file.save();
    const seconds = Math.max(0, Math.round((endedAt - startedAt) / 1000));
    release(
      saved.ok
        ? { ok: true, value: { path: saved.path, bytes: saved.bytes, seconds, ended_by } }
        : { ok: false, reason: 'not_saved', message: saved.message },
    );
  }

  return {
    input,
    async start() {
      try {
        return await startRecorder();
      } finally {
        if (!run) release(null);
      }
    },
    askStop,
    row() {
      if (!run || endedBy) return null;
      const startedAt = new Date(run.startedAt).toISOString();
      return { owner, subtask, source, displayId, path, mostSeconds, startedAt, bytes };
    },
  };
}
