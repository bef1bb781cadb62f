import { systemTimers } from '@velmora/core/time/timers';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { useEffect, useState } from 'react';

export type KeepState = 'idle' | 'saving' | 'saved';

const SAVED_MS = 2000;

/** 永久保存, with what its button shows. */
export function useKeepPicture(editor: ImageEditorStore, makePermanent: () => Promise<void>) {
  const [keepState, setKeepState] = useState<KeepState>('idle');

  useEffect(() => {
    if (keepState === 'saved') return systemTimers.after(SAVED_MS, () => setKeepState('idle'));
  }, [keepState]);

  const keep = async () => {
    if (keepState !== 'idle') return;
    // The editor then only says that there is nothing to keep.
    const hasLayers = editor.getState().layers.length > 0;
    setKeepState('saving');
    try {
      await makePermanent();
      setKeepState(hasLayers ? 'saved' : 'idle');
    } catch (error) {
      console.error('永久保存失敗:', error);
      setKeepState('idle');
    }
  };
  return { keepState, keep: () => void keep() };
}
