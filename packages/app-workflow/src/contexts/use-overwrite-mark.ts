import { RUN_OVER_SAVED_ELSEWHERE, SAVED_ELSEWHERE } from '@velmora/hooks/workflow/editor-store';
import { useStore } from 'zustand';
import { useEditorStore } from './editor-context';

const WARNINGS = { save: SAVED_ELSEWHERE, run: RUN_OVER_SAVED_ELSEWHERE };

/**
 * Returns attributes for a button that saves or runs the workflow. After the warning that another window has saved it,
 * the next press overwrites that. With `data-decides`, the button first ignores presses, such as the second click of a
 * double click, until the person has had time to read the warning.
 */
export function useOverwriteMark(purpose: keyof typeof WARNINGS) {
  const overwrites = useStore(useEditorStore(), ({ error }) => error === WARNINGS[purpose]);
  return overwrites ? { 'data-decides': '' } : {};
}
