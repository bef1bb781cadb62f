import { placeFloating } from '@velmora/core/web/place-floating';
import { flushSync } from 'react-dom';

/**
 * Positions a fixed popup beside its reference before the next paint, so that its first position is never seen. The
 * returned function cancels this.
 */
export function placeBox(
  where: Parameters<typeof placeFloating>,
  take: (left: number, top: number) => void,
): () => void {
  let isWanted = true;
  void placeFloating(...where).then(({ x, y }) => isWanted && flushSync(() => take(x, y)));
  return () => {
    isWanted = false;
  };
}
