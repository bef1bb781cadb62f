/*
 * Keeps one check store for the life of the component and tells it, in an effect, which question
 * the current input raises. The settled state of the store is then combined with the input on each
 * render.
 */
import {
  formulaCheckOf,
  formulaQuestionOf,
  type FormulaCheck,
  type FormulaCheckInput,
} from '@velmora/core/custom-table/formula/formula-check';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import { createFormulaCheckStore } from './formula-check-store';

/** Returns whether the formula is valid. Later changes of `connectivity` are ignored. */
export function useFormulaCheck(input: FormulaCheckInput, connectivity: Connectivity | null): FormulaCheck {
  const http = useHttpClient();
  const [store] = useState(() => createFormulaCheckStore(connectivity));
  const question = formulaQuestionOf(input);
  useEffect(() => {
    const { want } = store.getState();
    want(http, question);
    // Runs before the next question is wanted and on unmount, so the old question is withdrawn
    // first.
    return () => want(http, null);
  }, [store, http, question]);
  return formulaCheckOf(
    input,
    useStore(store, ({ settled }) => settled),
  );
}
