import { useState } from 'react';

const MOST = 100;

export interface DrawnCount {
  /** How many items are drawn, from the first. */
  drawnCount: number;
  drawMore: () => void;
}

/** A long list draws no more than a person can look through. Each wish for more doubles it. */
export function useDrawnCount(length: number): DrawnCount {
  const [most, setMost] = useState(MOST);
  return { drawnCount: Math.min(length, most), drawMore: () => setMost(most * 2) };
}
