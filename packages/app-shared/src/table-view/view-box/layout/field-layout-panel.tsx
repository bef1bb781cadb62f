/*
 * Lists the fields of a view as cards with controls for width, hiding and settings, and opens the
 * settings window for one card at a time. The cards come from `useFieldLayout`, and the controls
 * call its methods with the key of their card, so the panel keeps no copy of the layout. Its only
 * state is the key of the card whose window is open.
 */
import { rowModalGridLayout } from '@velmora/core/custom-table/field-layout/row-modal-grid';
import { KEEP_ONE_SHOWN } from '@velmora/core/table-view/field-layout/layout-guards';
import type { FieldLayoutCard } from '@velmora/core/table-view/field-layout/layout-list';
import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import type { FieldLayoutPart } from '@velmora/hooks/table-view/settings-box/layout/field-layout-part';
import {
  useFieldLayout,
  type FieldLayoutTab,
} from '@velmora/hooks/table-view/settings-box/layout/use-field-layout';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useState } from 'react';
import { TwoPartCardList } from '../../../custom-table/picks/two-part-card-list';
import { FieldSettingsDialog } from './card-settings/field-settings-dialog';
import { LayoutHideButton, LayoutSettingsButton, LayoutShowButton } from './layout-card-buttons';
import { useFocusThroughHiding } from './use-focus-through-hiding';
import { WidthToggle } from './width-toggle';

export interface FieldLayoutPanelProps {
  part: Pick<FieldLayoutPart, 'store' | 'tableId'>;
  /** The field list that is edited in the same dialog. */
  fields: FieldListStore;
  /** True if the person may not change the view. */
  readonly: boolean;
}

/**
 * The 視圖欄位 tab in the settings of a view: its fields in the order of a row's dialog and, under a divider, the hidden
 * ones.
 */
export function FieldLayoutPanel({ part, fields, readonly }: FieldLayoutPanelProps) {
  const layout = useFieldLayout(part.store, fields, !readonly);
  // Only the key is kept and the card is looked up on each render. The window therefore gets the
  // current card, and disappears if the card is no longer in the list.
  const [openKey, setOpenKey] = useState<string | null>(null);
  // The list can hold items that are not cards. The kind is tested again where the window is
  // drawn, because `find` does not narrow the type here. A null key matches no card.
  const openCard = layout.items.find((item) => item.kind === 'card' && item.key === openKey);

  return (
    <div className="flex flex-col gap-4">
      <FormPaneTitle>視圖欄位</FormPaneTitle>
      <TooltipBox>
        <div>
          <TwoPartCardList<FieldLayoutCard>
            items={layout.items}
            canDrag={layout.canDrag}
            layout={rowModalGridLayout()}
            onMove={layout.move}
            testPrefix="field-layout"
            hooks="layout"
            renderControls={(card) => (
              <LayoutCardControls
                card={card}
                layout={layout}
                readonly={readonly}
                onOpen={() => setOpenKey(card.key)}
              />
            )}
          />
        </div>
      </TooltipBox>
      {openCard?.kind === 'card' && !readonly && (
        <FieldSettingsDialog
          key={openCard.key}
          card={openCard}
          tableId={part.tableId}
          onApply={(settings) => {
            // The window stays open after 套用 until the key is cleared, so both steps are needed
            // here.
            layout.setSettings(openCard.key, settings);
            setOpenKey(null);
          }}
          onClose={() => setOpenKey(null)}
        />
      )}
    </div>
  );
}

interface LayoutCardControlsProps {
  card: FieldLayoutCard;
  layout: FieldLayoutTab;
  readonly: boolean;
  onOpen: () => void;
}

/**
 * A component of its own, because the focus hook needs one state per card and hooks cannot be
 * called inside the `renderControls` callback. The width of a built-in field is locked even for a
 * person who may change the view.
 */
function LayoutCardControls({ card, layout, readonly, onOpen }: LayoutCardControlsProps) {
  const { key, builtin, width, hidden } = card;
  // If hiding is refused, the button gives KEEP_ONE_SHOWN as the reason, but not in a readonly
  // view, where that would not be the reason that matters.
  const canHide = layout.canHide(key);
  // Changes of `hidden` go through `press`, which notes the press before the card changes. The
  // focus then moves to the button that takes the place of the pressed one, and stays where it is
  // when `hidden` changes for another reason.
  const controls = useFocusThroughHiding(hidden);
  return (
    // In a small window the buttons start under the grip, because those of a narrow field would otherwise need two
    // lines.
    <div ref={controls.ref} className="flex flex-wrap items-center gap-1 max-lg:-ml-6">
      <WidthToggle
        value={width}
        disabled={readonly || builtin !== null}
        onResize={(next) => layout.setWidth(key, next)}
      />
      {hidden ? (
        <LayoutShowButton disabled={readonly} onShow={() => controls.press(() => layout.show(key))} />
      ) : (
        <LayoutHideButton
          disabled={!canHide}
          lockedBecause={readonly || canHide ? null : KEEP_ONE_SHOWN}
          onHide={() => controls.press(() => layout.hide(key))}
        />
      )}
      <LayoutSettingsButton disabled={readonly} onOpen={onOpen} />
    </div>
  );
}
