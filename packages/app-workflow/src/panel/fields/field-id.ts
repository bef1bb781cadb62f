import type { NodeField } from '@velmora/core/workflow/node-form/node-type';
import { BoxNameContext } from '@velmora/hooks/workflow/node-form/box-name-context';
import { useContext } from 'react';

/**
 * The id of the control in which a field is typed, by which its title points at it. The key alone would not do: each
 * row of a collection has the same keys.
 */
export function useFieldId({ key }: Pick<NodeField, 'key'>): string {
  const boxName = useContext(BoxNameContext);
  return boxName === null ? `field-${key}` : `field-${key}-${boxName}`;
}
