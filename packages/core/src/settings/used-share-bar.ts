/**
 * Turns a used amount and its limit into a percentage for a bar, a flag and words.
 */
export interface UsedShareBar {
  /** From 0 to 100, not rounded. */
  percent: number;
  full: boolean;
  words: string;
}

export function usedShareBarOf(used: number, limit: number): UsedShareBar {
  // A limit of 0 or less counts as 100 percent, which avoids a division by zero.
  const percent = limit > 0 ? Math.min(100, Math.max(0, (used * 100) / limit)) : 100;
  return { percent, full: used >= limit, words: `已使用 ${Math.round(percent)}%` };
}
