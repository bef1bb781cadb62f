/*
 * Draws three selects, for the date field, the title and the colour field of a calendar's events.
 * `picks` holds what is chosen and `fields` the list to choose from, and each select gets both.
 * Values that are derived from the stores are read through `useValueFromStores`, so that they
 * follow later changes, and `canEdit` disables all three selects when it is false.
 */
import { FieldPickSelect } from '@velmora/app-shared/custom-table/picks/field-pick-select';
import { TitlePickSelect } from '@velmora/app-shared/custom-table/picks/title-pick-select';
import {
  CALENDAR_COLOR_TYPES,
  CALENDAR_FIELD_TYPES,
  CALENDAR_PICKS_WORDS,
} from '@velmora/core/calendar/calendar-picks';
import { fieldPickChoices } from '@velmora/core/table-view/picks/field-picks';
import type { CalendarViewPicks } from '@velmora/hooks/calendar/calendar-view-picks';
import { useValueFromStores } from '@velmora/hooks/shared/use-value-from-stores';
import type { FieldsStore } from '@velmora/hooks/table-view/picks/title-picks-store';
import { StatusText } from '@velmora/ui/form/status-text';

interface CalendarViewPicksPanelProps {
  picks: CalendarViewPicks;
  /** The field list that is edited in the same dialog. */
  fields: FieldsStore;
  canEdit: boolean;
}

/** The additional settings of a calendar in 基本設定: the date field of its events, and how they look. */
export function CalendarViewPicksPanel({ picks, fields, canEdit }: CalendarViewPicksPanelProps) {
  const { stores } = picks.part;
  // Null means that there is nothing to warn about. Any other value is drawn together with the
  // date select.
  const warning = useValueFromStores(stores, picks.warning);
  // This can disable the title select even for a user who can edit.
  const isTitleDisabled = useValueFromStores(stores, picks.titleDisabled);
  // Without a field of one of the `CALENDAR_COLOR_TYPES` the list of choices is empty, 0 > 0 is
  // false, and the hint is drawn. The hint does not disable the colour select, which depends on
  // `canEdit` alone.
  const canColour = useValueFromStores(
    stores,
    () => fieldPickChoices(fields.getState(), CALENDAR_COLOR_TYPES).length > 0,
  );

  return (
    <>
      <FieldPickSelect
        label={CALENDAR_PICKS_WORDS.field}
        pick={picks.field}
        fields={fields}
        types={CALENDAR_FIELD_TYPES}
        disabled={!canEdit}
        id="calendar-field-select"
        dataTest="calendar-field-select"
      >
        {warning !== null && (
          <p data-test="calendar-field-warning" className="text-xs text-warning-ink">
            {warning}
          </p>
        )}
      </FieldPickSelect>
      <TitlePickSelect
        label={CALENDAR_PICKS_WORDS.title}
        picks={picks.titlePicks}
        fields={fields}
        disabled={!canEdit || isTitleDisabled}
        id="calendar-title-select"
        dataTest="calendar-title-select"
      />
      <FieldPickSelect
        label={CALENDAR_PICKS_WORDS.color}
        pick={picks.colorField}
        fields={fields}
        types={CALENDAR_COLOR_TYPES}
        disabled={!canEdit}
        dataTest="calendar-color-select"
      >
        {!canColour && (
          <StatusText size="xs" data-test="calendar-color-hint">
            {CALENDAR_PICKS_WORDS.noColorChoice}
          </StatusText>
        )}
      </FieldPickSelect>
    </>
  );
}
