import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { PersonValue } from '@velmora/core/custom-table/field/person-value';
import { pickedUsers } from '@velmora/core/custom-table/field-input/people-values';
import type { SearchPeople } from '@velmora/hooks/custom-table/filter-searches';
import { useState } from 'react';
import { FieldInput } from '../../../../custom-table/field-input/field-input';
import {
  PeopleSearchContext,
  useTablePeopleSearch,
} from '../../../../custom-table/field-input/pick/pick-searches';

export interface PeopleDefaultProps {
  field: CustomTableField;
  value: unknown;
  onChange: (value: unknown) => void;
}

/**
 * The default people for new rows. The input returns only ids. The names are stored too, in the format of the site's
 * responses, so that the settings can be opened again before the view is saved.
 */
export function PeopleDefault({ field, value, onChange }: PeopleDefaultProps) {
  const search = useTablePeopleSearch();
  const [found] = useState(() => new Map<string, PersonValue>());
  const [searchAndKeep] = useState((): SearchPeople => async (...asked) => {
    const people = await search(...asked);
    for (const { id, name, avatarUrl } of people) found.set(id, { id, name, avatarUrl });
    return people;
  });
  const named = (id: unknown) =>
    pickedUsers({ is_multiple: true }, value).find((person) => person.id === id) ??
    found.get(String(id)) ??
    id;

  return (
    <PeopleSearchContext value={searchAndKeep}>
      <FieldInput
        wide
        field={field}
        value={value ?? null}
        onChange={(ids) => onChange(Array.isArray(ids) ? ids.map(named) : ids && named(ids))}
      />
    </PeopleSearchContext>
  );
}
