import { firstBoxIn } from '@velmora/core/web/first-box';
import {
  stopWritingAheadIfEmpty,
  stopWritingAheadIfNotTaken,
  writeAhead,
} from '@velmora/core/web/write-ahead';
import { useLayoutEffect, useRef, type RefObject } from 'react';

/**
 * Gives the focus back to the field that had it when `fields` became inert for a save, such as the one in which Enter
 * was pressed. This happens after an error, when the person has to go on there. With `opensPlace`, what the person types
 * during the save is for the place that opens after it.
 */
export function useFocusAfterSave(
  fields: RefObject<HTMLElement | null>,
  saving: boolean,
  opensPlace: boolean,
): void {
  const left = useRef<HTMLElement>(null);
  const wasSaving = useRef(false);
  useLayoutEffect(() => {
    const hasFailed = wasSaving.current && !saving;
    wasSaving.current = saving;
    if (saving) {
      const focused = document.activeElement;
      left.current = focused instanceof HTMLElement && fields.current?.contains(focused) ? focused : null;
      if (opensPlace) writeAhead();
      return;
    }
    if (hasFailed && opensPlace) {
      stopWritingAheadIfEmpty();
      left.current ??= firstBoxIn(fields.current);
    }
    // If the person has focused another button, the focus stays there.
    if (document.activeElement?.contains(fields.current)) left.current?.focus({ preventScroll: true });
    left.current = null;
  }, [fields, saving, opensPlace]);

  // The place opens in the same task in which the dialog closes.
  useLayoutEffect(
    () => (opensPlace ? () => queueMicrotask(stopWritingAheadIfNotTaken) : undefined),
    [opensPlace],
  );
}
