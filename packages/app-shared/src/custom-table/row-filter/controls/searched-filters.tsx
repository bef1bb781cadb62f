import { linkedRowLabel } from '@velmora/core/custom-table/field-input/pick-words';
import { PICK_SEARCH_FAILED } from '@velmora/core/custom-table/field-input/pick-words';
import type { PickedPerson, PickedRow } from '@velmora/core/custom-table/row-filter/field-filter';
import { lineFilterOf } from '@velmora/core/custom-table/row-filter/line-filter';
import { ROW_FILTER_WORDS } from '@velmora/core/custom-table/row-filter/row-filter-words';
import { matchingOptions } from '@velmora/core/form/option-search';
import type { PickerOption } from '@velmora/core/form/picker-option';
import { failedRead, READING, loadedRead, wordsForNoRows, type NoneWords } from '@velmora/core/async/read';
import {
  usePersonFilterSearch,
  useRowFilterRowSearch,
} from '@velmora/hooks/custom-table/use-filter-searches';
import { ComboboxMultiSelect } from '@velmora/ui/form/combobox/combobox-multi-select';
import { useState } from 'react';
import { useLinkableRowSearch, useTablePeopleSearch } from '../../field-input/pick/pick-searches';
import type { FilterControlProps } from './filter-control-props';

/** Filters by people, who are searched in the field's table. */
export function PersonFieldFilter({ line, value, onChange }: FilterControlProps) {
  const { found, search, ...answer } = usePersonFilterSearch(useTablePeopleSearch());
  const { field } = line;
  return (
    field && (
      <SearchedFilter<PickedPerson>
        {...answer}
        name={line.name}
        picked={value?.kind === 'person' ? value.people : []}
        found={found.map(({ id, name, avatarUrl }) => ({ id, name, avatarUrl }))}
        optionOf={({ id, name }) => ({
          value: id,
          label: name,
          hint: found.find((person) => person.id === id)?.email,
        })}
        none={ROW_FILTER_WORDS.nobodyFound}
        onSearch={(typed) => void search(field.custom_table_id, typed)}
        onPick={(people) => onChange(lineFilterOf(line, 'person', { people }))}
      />
    )
  );
}

/** Filters by linked rows, which are searched among those that the 關聯 field can link. */
export function RowsFieldFilter({ line, value, onChange }: FilterControlProps) {
  const { found, search, ...answer } = useRowFilterRowSearch(useLinkableRowSearch());
  const { field } = line;
  return (
    field && (
      <SearchedFilter<PickedRow>
        {...answer}
        name={line.name}
        picked={value?.kind === 'rows' ? value.rows : []}
        found={found.map(({ id, title }) => ({ id, title }))}
        optionOf={(row) => ({ value: row.id, label: linkedRowLabel(row) })}
        none={ROW_FILTER_WORDS.noRowFound}
        onSearch={(typed) => void search(field.id, typed)}
        onPick={(rows) => onChange(lineFilterOf(line, 'rows', { rows }))}
      />
    )
  );
}

interface SearchedFilterProps<Pick> {
  name: string;
  picked: readonly Pick[];
  /** The results of the newest search, whose text is `foundFor`. */
  found: readonly Pick[];
  foundFor: string;
  answered: boolean;
  hasFailed: boolean;
  optionOf: (pick: Pick) => PickerOption;
  none: NoneWords;
  onSearch: (typed: string) => void;
  onPick: (picks: Pick[]) => void;
}

/**
 * Picks among the results of a search on the site. The filter stores each item with its name, so that it can always be
 * shown.
 */
function SearchedFilter<Pick extends { id: string }>(props: SearchedFilterProps<Pick>) {
  const { name, picked, found, foundFor, answered, hasFailed, optionOf, none, onSearch, onPick } = props;
  const [typed, setTyped] = useState('');
  const hasAnswer = answered && foundFor === typed;

  const read = !hasAnswer ? READING : hasFailed ? failedRead(PICK_SEARCH_FAILED) : loadedRead([]);

  const pickedOptions = picked.map(optionOf);
  const foundOptions = found.map(optionOf);
  const offered = new Map(
    [
      // Until the results for this text arrive, those of the previous search are filtered here, so that Enter never
      // picks an item that does not match.
      ...(hasAnswer ? foundOptions : matchingOptions(foundOptions, typed, true)),
      ...matchingOptions(pickedOptions, typed, true),
    ].map((option) => [option.value, option]),
  );

  return (
    <ComboboxMultiSelect
      aria-label={name}
      value={picked.map(({ id }) => id)}
      options={[...offered.values()]}
      pickedOptions={pickedOptions}
      fetchesOptions
      placeholder={ROW_FILTER_WORDS.noLimit}
      emptyText={wordsForNoRows(read, none, ROW_FILTER_WORDS.searching) ?? undefined}
      onSearch={(words) => {
        setTyped(words);
        onSearch(words);
      }}
      onChange={(ids) => {
        const known = [...picked, ...found];
        onPick(ids.flatMap((id) => known.find((one) => one.id === id) ?? []));
      }}
    />
  );
}
