/*
 * Shows the grid's columns as cards that can be dragged, shown and hidden. The cards are computed
 * from two stores, the column settings in `part` and the field list, so an edited field appears
 * here at once. Moves and button presses go to `part`, whose store then changes and renders the
 * cards again. The panel keeps no copy of its own.
 */
import { TwoPartCardList } from '@velmora/app-shared/custom-table/picks/two-part-card-list';
import {
  LayoutHideButton,
  LayoutShowButton,
} from '@velmora/app-shared/table-view/view-box/layout/layout-card-buttons';
import { useFocusThroughHiding } from '@velmora/app-shared/table-view/view-box/layout/use-focus-through-hiding';
import { columnListItems, type ColumnCard } from '@velmora/core/dataset/column-list/column-list';
import { columnListFieldsOf } from '@velmora/core/dataset/column-list/column-list-fields';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import type { ColumnListPart } from '@velmora/hooks/dataset/columns/column-list-part';
import { useSameParts } from '@velmora/hooks/shared/use-same-parts';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useMemo } from 'react';
import { useStore } from 'zustand';

export interface ColumnListPanelProps {
  part: ColumnListPart;
  /** The field list that is edited in the same dialog. */
  fields: FieldListStore;
  /** True if the person may not change the view. */
  readonly: boolean;
}

/** Sets the columns of the grid, for everybody who opens the view. */
export function ColumnListPanel({ part, fields, readonly }: ColumnListPanelProps) {
  // Both stores are subscribed to as a whole, so any change in either one renders the panel again.
  const columns = useStore(part.store);
  const list = useStore(fields);
  // The inner memo avoids computing the cards again when neither store has changed. When one has,
  // the result still passes through `useSameParts` before it reaches the list.
  const items = useSameParts(
    useMemo(() => columnListItems(columns, columnListFieldsOf(list)), [columns, list]),
  );
  return (
    <section className="flex flex-col gap-5">
      <FormPaneTitle>{GRID_WORDS.columnList}</FormPaneTitle>
      <TooltipBox>
        <div>
          <TwoPartCardList<ColumnCard>
            items={items}
            canDrag={(key) => !readonly && part.canDrag(key)}
            onMove={part.move}
            renderControls={(card) => <ColumnControls card={card} part={part} readonly={readonly} />}
            testPrefix="column-list"
            hooks="column"
            data-test="column-list"
          />
        </div>
      </TooltipBox>
    </section>
  );
}

/**
 * Takes its types from the panel's props, so that both stay in step.
 */
type ColumnControlsProps = Pick<ColumnListPanelProps, 'part' | 'readonly'> & { card: ColumnCard };

/**
 * `hidden` decides which single button a card has, and `key` tells `part` which column is meant.
 */
function ColumnControls({ card: { key, hidden }, part, readonly }: ColumnControlsProps) {
  // A press changes `hidden`, and the button just pressed is replaced by the other one. Both
  // actions therefore run through `press`, and the `ref` is on the `div`, which stays.
  const { ref, press } = useFocusThroughHiding(hidden);
  return (
    <div ref={ref} className="flex">
      {hidden ? (
        <LayoutShowButton disabled={readonly} onShow={() => press(() => part.show(key))} />
      ) : (
        <LayoutHideButton
          disabled={readonly}
          lockedBecause={null}
          onHide={() => press(() => part.hide(key))}
        />
      )}
    </div>
  );
}
