import { createListeners } from '@velmora/core/async/listeners';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import {
  type EndReason,
  type HeldRecording,
  holdRecording,
  type RecordingInput,
  type RecordingResult,
  type RecordingStart,
  type RunningRow,
} from './held-recording';
import type { RecorderWindows } from './recorder-windows';
import { COMPUTER_RECORDING_FILES, type RecordingFiles } from './recording-file';

/**
 * The computer's Screen Recordings. Only one runs at a time, for all conversations. If `subtask` is null, any
 * recording of the owner is meant.
 */
export interface ScreenRecordings {
  start(input: RecordingInput): Promise<RecordingStart | { ok: false; reason: 'recording_busy' }>;
  /**
   * Stops a recording and returns its result, each result only once. If a recording has stopped by itself, its result
   * is kept until a stop names its subtask.
   */
  stop(
    owner: string,
    subtask: string | null,
    endedBy: EndReason,
  ): Promise<RecordingResult | { ok: false; reason: 'no_recording' }>;
  /**
   * Stops a recording for the person, and keeps the result for the agent's own stop. Returns null if there is no such
   * recording.
   */
  stopRunning(owner: string, subtask: string | null, endedBy: EndReason): Promise<RecordingResult | null>;
  /** Settles when the file is saved. */
  stopAll(endedBy: EndReason): Promise<void>;
  /** True from the start of a recording until its file is saved. */
  busy(): boolean;
  running(): RunningRow[];
  onChange(listener: (running: RunningRow[]) => void): () => void;
}

export interface ScreenRecordingsParts {
  readonly makeWindow: RecorderWindows['make'];
  readonly files?: RecordingFiles;
  readonly timers?: Timers;
}

export function createScreenRecordings(parts: ScreenRecordingsParts): ScreenRecordings {
  const { makeWindow, files = COMPUTER_RECORDING_FILES, timers = systemTimers } = parts;
  const changes = createListeners<[RunningRow[]]>();
  const results = new Map<string, RecordingResult>();
  let current: HeldRecording | null = null;

  function running(): RunningRow[] {
    const row = current?.row();
    return row ? [row] : [];
  }

  function heldOf(owner: string, subtask: string | null): HeldRecording | null {
    if (current?.input.owner !== owner) return null;
    return subtask === null || current.input.subtask === subtask ? current : null;
  }

  return {
    async start(input) {
      if (current) return { ok: false, reason: 'recording_busy' };
      const key = recordingKeyOf(input.owner, input.subtask);
      results.delete(key);
      current = holdRecording(input, {
        makeWindow,
        files,
        timers,
        onChange: () => changes.tell(running()),
        onReleased(result) {
          if (result) results.set(key, result);
          current = null;
          changes.tell(running());
        },
      });
      return current.start();
    },

    async stop(owner, subtask, endedBy) {
      const held = heldOf(owner, subtask);
      if (held) await held.askStop(endedBy);
      const key = recordingKeyOf(owner, held?.input.subtask ?? subtask);
      const result = results.get(key);
      results.delete(key);
      return result ?? { ok: false, reason: 'no_recording' };
    },

    stopRunning: async (owner, subtask, endedBy) => heldOf(owner, subtask)?.askStop(endedBy) ?? null,
    async stopAll(endedBy) {
      await current?.askStop(endedBy);
    },
    busy: () => current !== null,
    running,
    onChange: changes.on,
  };
}

const recordingKeyOf = (owner: string, subtask: string | null) => JSON.stringify([owner, subtask]);
