import { useState } from 'react';

const MOST = 100;

export interface DrawnCount {
  /** How many items are rendered, starting with the first. */
  drawnCount: number;
  drawMore: () => void;
}

/** Limits how many items of a long list are rendered. Each `drawMore` doubles the number. */
export function useDrawnCount(length: number): DrawnCount {
  const [most, setMost] = useState(MOST);
  return { drawnCount: Math.min(length, most), drawMore: () => setMost(most * 2) };
}
