/*
 * Draws the rows found in a value as foldable cards, and turns every edit into a new value for
 * onChange. The rows are derived again from value on each render; the only state held here is
 * their ids and which of them are folded. The ids key the cards and fill the collapsed set, so an
 * id has to stay with its row when an earlier row goes. Cells are drawn by FieldRenderer with the
 * row's values laid over the outer ones.
 */
import { shownChoices } from '@velmora/core/workflow/node-form/choices/saved-choice';
import { fieldValuesIn } from '@velmora/core/workflow/node-form/field-places';
import { isFieldVisible } from '@velmora/core/workflow/node-form/field-visibility';
import {
  collectionCell,
  collectionCellPreview,
  collectionRows,
  newCollectionRow,
  withCollectionCell,
  withoutCollectionEntry,
} from '@velmora/core/workflow/node-form/rows/collection-rows';
import { collectionEdited } from '@velmora/core/workflow/node-form/rows/collection-values';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { CollapsibleCard } from '@velmora/ui/card/collapsible-card';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useState } from 'react';
import { FieldLabelsContext, useFieldLabelsIn } from '../field-labels-context';
import type { FieldProps } from '../field-props';
import { FieldRenderer } from '../field-renderer';
import { AddRowButton } from './add-row-button';
import { useFirstRows } from './use-first-rows';

/**
 * One shared array, so that a field without fields hands over the same reference on every render;
 * a literal in the destructuring would be new each time.
 */
const NO_FIELDS: never[] = [];

/** Rows of a small form with the same fields, such as the conditions of a branch. */
export function CollectionField({ field, value, onChange, values, preview, ...rest }: FieldProps) {
  const { fields = NO_FIELDS, addLabel = '新增一列' } = field;
  // Read from rest instead of being taken out above, so that spreading rest still passes it to the
  // cells.
  const { disabled } = rest;
  const labels = useFieldLabelsIn(fields);
  const rows = collectionRows(value, field);
  const { firstRows, moreRows } = useFirstRows(rows);
  // Counts all rows, not just firstRows. The lookup by position below relies on firstRows being
  // the head of rows.
  const { ids, forget } = useRowIds(rows.length);
  // Holds the folded ids, not the open ones, so the rows start open.
  const [collapsed, setCollapsed] = useState<ReadonlySet<number>>(new Set());

  const fold = (id: number, isOpen: boolean) => {
    // A copy, because React skips the update when it gets the same Set back.
    const next = new Set(collapsed);
    if (isOpen) next.delete(id);
    else next.add(id);
    setCollapsed(next);
  };

  return (
    <FieldLabelsContext value={labels}>
      <div className="flex flex-col gap-2">
        {firstRows.map((row, at) => {
          // On the pass in which useRowIds corrects its length, ids is still the old list, empty
          // at first. The position fills in until React renders again.
          const id = ids[at] ?? at;
          const isOpen = !collapsed.has(id);
          // The row's own values decide which cells are visible, together with the outer values.
          // Where both have the same key, the cells get the row's.
          const shown = shownChoices(fields, fieldValuesIn(fields, row.read));
          const cells = fields.filter((cell) => isFieldVisible(cell, shown, values));
          return (
            <CollapsibleCard
              key={id}
              open={isOpen}
              onOpenChange={(next) => fold(id, next)}
              foldable={cells.length > 0}
              foldLabel={isOpen ? '收合這一列' : '展開這一列'}
              className="rounded-lg shadow-none inset-ring-line"
              header={
                <>
                  <span className="grow text-sm text-muted">第 {at + 1} 列</span>
                  <Tooltip content="移除這一列">
                    <IconButton
                      label="移除這一列"
                      tone="danger"
                      disabled={disabled}
                      onClick={() => {
                        // Without this, useRowIds would cut the last id instead. Removing the
                        // first of rows 1, 2, 3 would leave 1, 2, and the later rows would take
                        // over the fold state and inputs of the row before them.
                        forget(id);
                        onChange(withoutCollectionEntry(value, field, row.at));
                      }}
                    >
                      <Icon name="x" />
                    </IconButton>
                  </Tooltip>
                </>
              }
            >
              {cells.map((cell) => (
                <FieldRenderer
                  {...rest}
                  key={cell.key}
                  field={cell}
                  value={collectionCell(row, field, cell)}
                  onChange={(next) => onChange(withCollectionCell(value, field, row, cell, next))}
                  values={{ ...values, ...shown }}
                  preview={collectionCellPreview(preview, field, row, cell)}
                />
              ))}
            </CollapsibleCard>
          );
        })}
        {moreRows || (
          <AddRowButton
            label={addLabel}
            disabled={disabled}
            onClick={() =>
              onChange(collectionEdited(value, field, { kind: 'add', entry: newCollectionRow(value, field) }))
            }
          />
        )}
      </div>
    </FieldLabelsContext>
  );
}

/**
 * Returns ids for `count` rows that have none of their own. Call `forget` with the id of a row that is removed. The
 * later rows then keep their ids, and with them the text in their inputs.
 */
function useRowIds(count: number) {
  const [ids, setIds] = useState<readonly number[]>([]);
  // Setting state while rendering makes React run the component again at once. The new list has
  // the length `count`, so this happens once per change.
  if (ids.length !== count) {
    // The 0 covers an empty list, for which Math.max would give -Infinity.
    const last = Math.max(0, ...ids);
    // Held ids stay in place and new ones follow the highest: three rows start as 1, 2, 3, and
    // after forgetting 2 and adding a row they are 1, 3, 4.
    setIds(Array.from({ length: count }, (_, at) => ids[at] ?? last + 1 + at));
  }
  return { ids, forget: (id: number) => setIds((held) => held.filter((each) => each !== id)) };
}
