import { isRecord } from './is-record';

/** What the Recording Bar shows. */
export interface RecordingBarShown {
  /** The name of the recorded screen, or the title of the recorded window. */
  readonly label: string;
  /** ISO 8601. */
  readonly startedAt: string;
  readonly mostSeconds: number;
}

export function recordingBarShownOf(value: unknown): RecordingBarShown | null {
  if (!isRecord(value)) return null;
  const { label, startedAt, mostSeconds } = value;
  if (typeof label !== 'string' || typeof startedAt !== 'string') return null;
  if (typeof mostSeconds !== 'number' || !Number.isInteger(mostSeconds)) return null;
  return { label, startedAt, mostSeconds };
}
