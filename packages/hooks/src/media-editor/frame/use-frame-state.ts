/*
 * Hooks that each subscribe a component to one field of the frame store, so that changes to the
 * other fields do not render it again.
 */
import { useStore } from 'zustand';
import type { MediaEditorStore } from './media-editor-store';

export const useTabCounts = (frame: MediaEditorStore) => useStore(frame, ({ counts }) => counts);

export const useMediaOptions = (frame: MediaEditorStore) => useStore(frame, ({ options }) => options);

export const usePendingImageForEditor = (frame: MediaEditorStore) =>
  useStore(frame, ({ pendingImageForEditor }) => pendingImageForEditor);
