import { useState } from 'react';

export interface DrawnCount {
  /** How many items are rendered, starting with the first. */
  drawnCount: number;
  drawMore: () => void;
}

/** Limits how many items of a long list are rendered, first to `mostAtFirst`. Each `drawMore` doubles the number. */
export function useDrawnCount(length: number, mostAtFirst = 100): DrawnCount {
  const [most, setMost] = useState(mostAtFirst);
  return { drawnCount: Math.min(length, most), drawMore: () => setMost(most * 2) };
}
