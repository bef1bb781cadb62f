/*
 * Runs the permanent save of the picture and tracks it for a button. The state goes from idle to
 * saving, then to saved for two seconds, and back to idle; an unsuccessful save goes straight back
 * to idle.
 */
import { logError } from '@velmora/core/http/log-error';
import { systemTimers } from '@velmora/core/time/timers';
import { useEffect, useState } from 'react';
import type { PictureExports } from '../use-picture-exports';

export type KeepState = 'idle' | 'saving' | 'saved';

const SAVED_MS = 2000;

/** The state of the 永久保存 button. */
export function useKeepPicture(makePermanent: PictureExports['makePermanent']) {
  const [keepState, setKeepState] = useState<KeepState>('idle');

  useEffect(() => {
    // The returned function is the cleanup of the effect, so the timer does not outlive the
    // component.
    if (keepState === 'saved') return systemTimers.after(SAVED_MS, () => setKeepState('idle'));
  }, [keepState]);

  const keep = async () => {
    // Ignores presses during a save and also while the check mark is shown.
    if (keepState !== 'idle') return;
    setKeepState('saving');
    try {
      // An answer of false is not an error, so it is not logged.
      setKeepState((await makePermanent()) ? 'saved' : 'idle');
    } catch (error) {
      logError('永久保存失敗:', error);
      setKeepState('idle');
    }
  };
  return { keepState, keep: () => void keep() };
}
