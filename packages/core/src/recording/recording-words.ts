/** The texts for a screen recording that is running on this computer. */
export const RECORDING_WORDS = {
  running: '錄影中',
  bar: 'AI 正在錄影',
  stop: '停止',
} as const;

/** How long a recording has been running, and its time limit: "01:23 / 10:00". */
export function recordingTimeWordsOf(startedAt: string, nowMs: number, mostSeconds: number): string {
  const startMs = Date.parse(startedAt);
  const ranSeconds = Number.isNaN(startMs) ? 0 : Math.floor((nowMs - startMs) / 1000);
  return `${clockWordsOf(Math.max(0, Math.min(ranSeconds, mostSeconds)))} / ${clockWordsOf(mostSeconds)}`;
}

/** Minutes and seconds, such as "01:23". From 100 minutes on there are three digits. */
export function clockWordsOf(seconds: number): string {
  const twoDigits = (count: number) => String(count).padStart(2, '0');
  return `${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`;
}
