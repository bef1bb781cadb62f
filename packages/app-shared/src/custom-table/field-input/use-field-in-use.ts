import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { useState } from 'react';

/**
 * If a colleague changes the type of a field, another input takes the place of the one in which somebody may be typing.
 * This returns the field as it was until the focus has left the element with these `props`, or, for an input elsewhere,
 * for as long as `isOpen` is true.
 */
export function useFieldInUse<Field extends CustomTableField | null>(newest: Field, isOpen = false) {
  const [hasFocus, setFocus] = useState(false);
  const isInUse = hasFocus || isOpen;
  const [held, setHeld] = useState({ isInUse, field: newest });
  if (held.isInUse !== isInUse) setHeld({ isInUse, field: newest });
  const isRetyped = held.field?.type !== newest?.type || held.field?.is_multiple !== newest?.is_multiple;
  return {
    field: isInUse && held.isInUse && isRetyped ? held.field : newest,
    props: { onFocus: () => setFocus(true), onBlur: () => setFocus(false) },
  };
}
