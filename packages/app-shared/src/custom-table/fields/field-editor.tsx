/*
 * Draws a table's fields as draggable cards under a label whose button adds a field. The order
 * comes from the store through `useFieldListOrder`, and `layoutCards` turns it into cards with a
 * key and a kind. The same keys, in the same order, go to the drag list, and a drop ends in the
 * store's `move`. The only state kept here is the key of the field added last.
 */
import { layoutCards } from '@velmora/core/custom-table/field-editor/card-order';
import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import { useFieldListOrder } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { useDragList } from '@velmora/ui/drag/use-drag-list';
import { Label } from '@velmora/ui/form/label';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useState } from 'react';
import { BuiltinCard } from './card/builtin-card';
import { FieldCard } from './card/field-card';

export interface FieldEditorProps {
  store: FieldListStore;
  /** True if the person may not change anything. Cards can still be unfolded. */
  readonly?: boolean;
}

/** The fields of one table, with a card for each. It saves nothing: the dialog around it saves the list. */
export function FieldEditor({ store, readonly = false }: FieldEditorProps) {
  const { order, fieldsAboveContent } = useFieldListOrder(store);
  // Holds the key that `add()` returned, so at most one card gets `justAdded`. It is not cleared
  // afterwards; the next added field replaces it.
  const [lastAdded, setLastAdded] = useState<string | null>(null);
  const cards = layoutCards(order, fieldsAboveContent);
  const drag = useDragList(
    { onDrop: store.getState().move },
    cards.map(({ key }) => key),
  );

  return (
    <Label
      label="欄位"
      aside={
        <Button
          variant="link"
          disabled={readonly}
          onClick={() => setLastAdded(store.getState().add())}
          className="ml-auto"
        >
          <Icon name="plus" />
          新增欄位
        </Button>
      }
    >
      <TooltipBox>
        <div className="space-y-2">
          {cards.map((card, position) => {
            // `position` counts every card, built-in ones too, so it is an index into the keys
            // given to `useDragList` and not into the fields alone.
            const place = { position, length: cards.length, drag };
            return card.kind === 'builtin' ? (
              <BuiltinCard
                key={card.key}
                store={store}
                builtin={card.builtin}
                readonly={readonly}
                {...place}
              />
            ) : (
              <FieldCard
                key={card.key}
                store={store}
                fieldKey={card.key}
                readonly={readonly}
                justAdded={card.key === lastAdded}
                {...place}
              />
            );
          })}
        </div>
      </TooltipBox>
    </Label>
  );
}
