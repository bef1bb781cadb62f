/*
 * Edits the filter with which a view opens, and offers a separate switch for keeping it. The card
 * becomes a filter line, the stored value is read into the form of that line, and changes go back
 * to the caller in the stored form. A person line can hold a marker for the current user instead
 * of chosen people, which hides the ordinary control.
 */
import { fieldFromDraft } from '@velmora/core/custom-table/field-editor/field-draft';
import { CURRENT_USER, SWITCH_WITHOUT_DEFAULT } from '@velmora/core/custom-table/field-layout/card-settings';
import type { CardSettings } from '@velmora/core/custom-table/field-layout/field-layout';
import { fieldLineOf, titleLineOf, type FilterLine } from '@velmora/core/custom-table/row-filter/filter-line';
import { asDefaultFilter, fromWire } from '@velmora/core/custom-table/row-filter/row-filter';
import type { FieldLayoutCard } from '@velmora/core/table-view/field-layout/layout-list';
import { CARD_SETTINGS_WORDS } from '@velmora/core/table-view/field-layout/layout-words';
import { Label } from '@velmora/ui/form/label';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { useMemo } from 'react';
import { FilterLineControl } from '../../../../custom-table/row-filter/filter-line-control';
import { SettingSwitch } from '../../setting-switch';
import { MarkerSwitch } from './marker-switch';

export interface DefaultFilterSettingProps {
  card: Pick<FieldLayoutCard, 'builtin' | 'field' | 'name'>;
  tableId: string;
  value: CardSettings['default_filter'];
  /** Called with the filter as it is stored, or with null if it is empty. */
  onChange: (value: Record<string, unknown> | null) => void;
}

/** The filter with which the view opens for everybody. It looks as in the 篩選 menu. */
export function DefaultFilterSetting({ card, tableId, value, onChange }: DefaultFilterSettingProps) {
  // Both memos compare by identity, so a caller that builds a new `card` for each render makes
  // them run each time.
  const line = useMemo(() => lineOfCard(card, tableId), [card, tableId]);
  const kept = useMemo(() => line && fromWire(value, line, null), [line, value]);
  // Stands after the hooks, because React needs the same hooks on each render. The memo above
  // passes a null line through without calling `fromWire`.
  if (!line) return null;
  // The marker is stored as `{ any: [CURRENT_USER] }`. A list that holds it beside other values
  // also counts as on, and turning the switch off stores null for the whole filter.
  const usesCurrentUser = Array.isArray(value?.any) && value.any.includes(CURRENT_USER);

  return (
    <Label label={CARD_SETTINGS_WORDS.defaultFilter} data-test="field-settings-default-filter">
      {line.kind === 'person' && (
        <MarkerSwitch
          marker={CURRENT_USER}
          setting={CARD_SETTINGS_WORDS.defaultFilter}
          dataTest="default-filter-current-user"
          on={usesCurrentUser}
          onChange={(on) => onChange(on ? { any: [CURRENT_USER] } : null)}
        />
      )}
      {!usesCurrentUser && (
        <FilterLineControl
          line={line}
          value={kept}
          onChange={(next) => onChange(next && asDefaultFilter(next))}
        />
      )}
    </Label>
  );
}

/**
 * A field draft is first turned into a field, from which the line is made. Of the cards without a
 * field, only the title has a line, labelled with the name of the card; the others give null.
 */
const lineOfCard = (
  { builtin, field, name }: DefaultFilterSettingProps['card'],
  tableId: string,
): FilterLine | null => {
  if (field) return fieldLineOf(fieldFromDraft(field, tableId));
  return builtin === 'title' ? titleLineOf({ title_label: name }) : null;
};

export interface DefaultFilterSwitchProps {
  /** Whether the filter has a value, so that the switch can be turned on. */
  canTurnOn: boolean;
  /**
   * May be true while the filter is empty; the switch then still shows as off.
   */
  on: boolean;
  onChange: (on: boolean) => void;
}

/**
 * Without a filter value the switch is off and disabled, and the tooltip gives the reason. `on` is
 * not reset here, so if the caller keeps it, the switch shows as on again once there is a value.
 */
export const DefaultFilterSwitch = ({ canTurnOn, on, onChange }: DefaultFilterSwitchProps) => (
  <div data-test="default-filter-switch">
    <DisabledTooltip content={canTurnOn ? null : SWITCH_WITHOUT_DEFAULT}>
      <SettingSwitch
        words={CARD_SETTINGS_WORDS.keepsDefaultFilter}
        dataTest="field-settings-keeps-default-filter"
        on={canTurnOn && on}
        disabled={!canTurnOn}
        onChange={onChange}
      />
    </DisabledTooltip>
  </div>
);
