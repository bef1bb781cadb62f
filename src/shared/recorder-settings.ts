import { isRecord } from './is-record';

/** What a recorder page is told to record, and how. */
export interface RecorderSettings {
  readonly sourceId: string;
  readonly mostWidth: number;
  readonly mostHeight: number;
  /** The most frames a second. */
  readonly frames: number;
  /** Bits a second. */
  readonly bits: number;
  /** The length of each piece of the file, and the distance between two key frames. */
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
