import { useEffect } from 'react';
import { useLatest } from '../../shared/use-latest';
import type { BoxSave } from './box-save';

/** Reports why a save was refused after its box was shut, where no line is left to show it. */
export function useLateBoxRefusal(save: BoxSave, tell: (words: string) => void): void {
  const latest = useLatest(tell);
  useEffect(
    () => () => {
      if (!save.getState().saving) return;
      const stop = save.subscribe(({ saving, sendError }) => {
        if (saving) return;
        stop();
        if (sendError) latest.read()(sendError);
      });
    },
    [save, latest],
  );
}
