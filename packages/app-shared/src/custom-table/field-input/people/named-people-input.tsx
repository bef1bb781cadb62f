import type { PersonValue } from '@velmora/core/custom-table/field/person-value';
import { pickedUsers } from '@velmora/core/custom-table/field-input/people-values';
import type { SearchPeople } from '@velmora/hooks/custom-table/filter-searches';
import { useState } from 'react';
import { FieldInput } from '../field-input';
import type { FieldInputProps } from '../field-input-props';
import { PeopleSearchContext, useTablePeopleSearch } from '../pick/pick-searches';

/**
 * The input of a 人員 field for a value that is kept in settings. The input itself returns only ids, and a row gets the names
 * with the site's response. Here they are stored too, in the format of such a response, so that the settings can be opened
 * again.
 */
export function NamedPeopleInput({ value, onChange, ...props }: FieldInputProps) {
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
        {...props}
        value={value ?? null}
        onChange={(ids) => onChange(Array.isArray(ids) ? ids.map(named) : ids && named(ids))}
      />
    </PeopleSearchContext>
  );
}
