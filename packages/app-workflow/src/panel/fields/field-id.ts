import type { NodeField } from '@velmora/core/workflow/node-form/node-type';
import { BoxNameContext } from '@velmora/hooks/workflow/node-form/box-name-context';
import { useContext } from 'react';

/**
 * Returns the id of a field's control, for its label. The key alone is not enough, because each row of a collection has
 * the same keys.
 */
export function useFieldId({ key }: Pick<NodeField, 'key'>): string {
  const boxName = useContext(BoxNameContext);
  return boxName === null ? `field-${key}` : `field-${key}-${boxName}`;
}
