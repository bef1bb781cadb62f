import { RUN_COLUMNS, shownColumns, type RunColumn } from '@velmora/core/workflow/run/run-columns';
import { usePersistedFlag } from '@velmora/hooks/shared/use-persisted-flag';
import { useEffect } from 'react';

export interface RunColumnSwitches {
  /** The visible columns from left to right. */
  order: readonly RunColumn[];
  /** Returns false for the last visible column, which cannot be hidden. */
  canPress(column: RunColumn): boolean;
  press(column: RunColumn): void;
  setShown(column: RunColumn, isShown: boolean): void;
}

/** The visible columns of the run panel. The device remembers them. */
export function useRunColumns(): RunColumnSwitches {
  const switches = {
    history: useColumnSwitch('history'),
    result: useColumnSwitch('result'),
    input: useColumnSwitch('input'),
    output: useColumnSwitch('output'),
  };
  const setShown = (column: RunColumn, isShown: boolean) => switches[column][1](isShown);
  const order = shownColumns((column) => switches[column][0]);
  const canPress = (column: RunColumn) => order.length > 1 || order[0] !== column;

  const isNoneOn = !RUN_COLUMNS.some((column) => switches[column][0]);
  useEffect(() => {
    if (isNoneOn) for (const column of RUN_COLUMNS) setShown(column, true);
  });

  return {
    order,
    canPress,
    press: (column) => canPress(column) && setShown(column, !order.includes(column)),
    setShown,
  };
}

const useColumnSwitch = (column: RunColumn) => usePersistedFlag(`workflow:run:${column}Shown`, () => true);
