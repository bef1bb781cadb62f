import { RUN_OVER_SAVED_ELSEWHERE, SAVED_ELSEWHERE } from '@velmora/hooks/workflow/editor-store';
import { useStore } from 'zustand';
import { useEditorStore } from './editor-context';

const WARNINGS = { save: SAVED_ELSEWHERE, run: RUN_OVER_SAVED_ELSEWHERE };

/**
 * For a button that saves or runs the workflow. After the warning that another window has saved it, the next press
 * overwrites that. So the person first gets the time to read it, and the second click of a double click has no effect.
 */
export function useOverwriteMark(purpose: keyof typeof WARNINGS) {
  const overwrites = useStore(useEditorStore(), ({ error }) => error === WARNINGS[purpose]);
  return overwrites ? { 'data-decides': '' } : {};
}
