/*
 * Works out from the stored result and the collected field whether to draw nothing, one text or a
 * list of items. Items go back through `FieldInput` as read-only values of the collected field, so
 * they look as they do in their own table. Long lists are drawn in parts.
 */
import { cn } from '@velmora/core/look/cn';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { rollupTarget } from '@velmora/core/custom-table/field/rollup-target';
import { rollupValueDrawing } from '@velmora/core/custom-table/field/rollup-value';
import { drawnText } from '@velmora/core/custom-table/field-input/long-text';
import { useFieldTableCatalog } from '@velmora/hooks/custom-table/use-table-list';
import { MoreButton } from '@velmora/ui/form/more-button';
import { useDrawnCount } from '@velmora/ui/form/use-drawn-count';
import { FieldInput } from './field-input';
import { LinkedRowOpenerContext } from './row-contexts';
import { ShownValue } from './shown-value';

/**
 * Has no `onChange`, so the input has no way to report a value.
 */
interface FieldRollupInputProps {
  field: CustomTableField;
  value: unknown;
  inGrid?: boolean;
  cut?: boolean;
}

/** Shows the result of a 彙總 field, which the site collects from the linked rows. It is always read-only. */
export function FieldRollupInput({ field, value, inGrid = false, cut = false }: FieldRollupInputProps) {
  const drawing = rollupValueDrawing(value, rollupTarget(field, useFieldTableCatalog()));
  // The element that `FieldInput` puts around this stays in place, but empty.
  if (drawing.kind === 'nothing') return null;
  if (drawing.kind === 'text') {
    return (
      <ShownValue inGrid={inGrid} cut={cut}>
        {drawnText(drawing.text)}
      </ShownValue>
    );
  }
  return <Items {...drawing} inGrid={inGrid} cut={cut} />;
}

interface ItemsProps {
  field: CustomTableField;
  values: unknown[];
  inGrid: boolean;
  cut: boolean;
}

function Items({ field, values, inGrid, cut }: ItemsProps) {
  // If the collected field has several values, there is a list for each linked row.
  const items = values.flat();
  // Counts the items after flattening, not the linked rows: [['a', 'b'], ['c']] gives 3. The
  // button below shows how many of them are still left.
  const { drawnCount, drawMore } = useDrawnCount(items.length);
  // After flattening, each item is a single value. With `is_multiple` still set, its input would
  // expect a list.
  const one = { ...field, is_multiple: false };
  // The null context takes the row opener away from the inputs inside, so a collected link does
  // not get the one meant for the row around it.
  return (
    <LinkedRowOpenerContext value={null}>
      <ul
        className={cn(
          'flex min-w-0 gap-1',
          cut ? 'overflow-hidden group-focus-within/cell:flex-wrap' : 'flex-wrap',
        )}
      >
        {items.slice(0, drawnCount).map((item, at) => (
          <li key={at} className={cn('max-w-full min-w-0', cut && 'shrink-0 group-focus-within/cell:shrink')}>
            <FieldInput field={one} value={item} readonly inGrid={inGrid} cut={cut} onChange={() => {}} />
          </li>
        ))}
        {items.length > drawnCount && <MoreButton left={items.length - drawnCount} onPress={drawMore} />}
      </ul>
    </LinkedRowOpenerContext>
  );
}
