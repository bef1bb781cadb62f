import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import {
  createEditorHistory,
  type EditorHistory,
  type EditorHistoryParts,
  type EditorHistoryState,
} from './editor-history';

/** The undo history of one open editor. It records changes while the component is mounted. */
export function useEditorHistory(parts: EditorHistoryParts): EditorHistory {
  const [history] = useState(() => createEditorHistory(parts));
  useEffect(() => {
    const { start, endStep } = history.getState();
    const stop = start();
    // Each press is an act of its own: one undo must not take back several quick strokes.
    document.addEventListener('pointerdown', endStep, true);
    return () => {
      document.removeEventListener('pointerdown', endStep, true);
      stop();
    };
  }, [history]);
  return history;
}

export function useEditorHistoryStore<Value>(
  history: EditorHistory,
  selector: (state: EditorHistoryState) => Value,
): Value {
  return useStore(history, selector);
}
