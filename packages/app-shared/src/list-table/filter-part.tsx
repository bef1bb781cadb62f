/*
 * Draws one filter as a select or a date range, and reports a change in the same shape as the
 * value it was given. Days are held as text by the caller, turned into moments for the picker, and
 * turned back when the person picks.
 */
import { parseDate } from '@internationalized/date';
import { formatFieldDatetime, localDayOf } from '@velmora/core/datetime/datetime-field';
import { FILTER_KINDS, type ListFilter } from '@velmora/core/list-table/list-answer';
import type { DayStretch, FilterValue } from '@velmora/core/list-table/list-query';
import { DateRangePicker } from '@velmora/ui/datetime/date-range-picker';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { useId, useMemo } from 'react';

interface FilterProps<Value> {
  filter: ListFilter;
  value: Value;
  onChange(value: Value): void;
}

/** An unknown kind of filter is not shown. */
export function FilterPart({ filter, value, onChange }: FilterProps<FilterValue>) {
  // The shape of the value is tested before the kind of filter, so whatever is not a string gets
  // the date range.
  if (typeof value !== 'string') return <DateRangeFilter filter={filter} value={value} onChange={onChange} />;
  return (
    filter.type === FILTER_KINDS.pick && <SelectFilter filter={filter} value={value} onChange={onChange} />
  );
}

/**
 * The picked value is made a string even when the select is cleared, because `FilterPart` chooses
 * the control by `typeof`.
 */
function SelectFilter({ filter, value, onChange }: FilterProps<string>) {
  const id = useId();
  return (
    <Label label={filter.label} htmlFor={id}>
      <SelectGroup
        id={id}
        aria-label={filter.label}
        placeholder="全部"
        clearable
        options={filter.options}
        value={value}
        onChange={(picked) => onChange(String(picked ?? ''))}
      />
    </Label>
  );
}

function DateRangeFilter({ filter, value: { from, to }, onChange }: FilterProps<DayStretch>) {
  const id = useId();
  // An unreadable start empties the whole range, even if the end is valid. An unreadable end alone
  // leaves a range with a start and an open end.
  const range = useMemo(() => {
    const start = momentOf(from);
    return start === null ? null : { start, end: momentOf(to) };
  }, [from, to]);

  return (
    <Label label={filter.label} htmlFor={id}>
      <DateRangePicker
        id={id}
        wide
        dateSeparator="/"
        value={range}
        onChange={(picked) => onChange({ from: dayOf(picked?.start), to: dayOf(picked?.end) })}
      />
    </Label>
  );
}

/** The date may come from a link that somebody typed. */
function momentOf(day: string): string | null {
  // `parseDate` throws on text that is no date, such as one with month 13. Here that counts as no
  // date, so that rendering goes on.
  try {
    return formatFieldDatetime(parseDate(day));
  } catch {
    return null;
  }
}

const dayOf = (moment: string | null | undefined) => (moment ? localDayOf(new Date(moment)).toString() : '');
