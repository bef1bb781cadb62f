import { isRecord } from './is-record';

/** What a recorder page records, and how. That is the page of a hidden window, which records the screen for the agent. */
export interface RecorderSettings {
  readonly sourceId: string;
  readonly mostWidth: number;
  readonly mostHeight: number;
  /** The maximum number of frames per second. */
  readonly frames: number;
  /** Bits per second. */
  readonly bits: number;
  /** The length of each piece of the file, which is also the distance between two key frames. */
  readonly chunkMs: number;
}

const isWholeAboveZero = (value: unknown): value is number =>
  Number.isSafeInteger(value) && Number(value) > 0;

export function recorderSettingsOf(value: unknown): RecorderSettings | null {
  if (!isRecord(value)) return null;
  const { sourceId, mostWidth, mostHeight, frames, bits, chunkMs } = value;
  if (typeof sourceId !== 'string') return null;
  if (!isWholeAboveZero(mostWidth) || !isWholeAboveZero(mostHeight)) return null;
  if (!isWholeAboveZero(frames) || !isWholeAboveZero(bits) || !isWholeAboveZero(chunkMs)) return null;
  return { sourceId, mostWidth, mostHeight, frames, bits, chunkMs };
}
