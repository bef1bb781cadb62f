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
  useEffect(() => history.getState().start(), [history]);
  return history;
}

export function useEditorHistoryStore<Value>(
  history: EditorHistory,
  selector: (state: EditorHistoryState) => Value,
): Value {
  return useStore(history, selector);
}
