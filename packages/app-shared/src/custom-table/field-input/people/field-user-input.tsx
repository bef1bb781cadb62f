/*
 * Lets people be picked into a field, or shows them as plain chips if the field is read-only. The
 * value is turned into people, whose chips and ids go to the picker. A pick or a removal updates
 * the names kept here and reports the new value through `onChange`. The value itself stays with
 * the parent, which has to pass the new one back.
 */
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { TablePerson } from '@velmora/core/custom-table/field-input/pick-endpoints';
import {
  knownAfterPick,
  knownAfterRemove,
  NO_KNOWN_PEOPLE,
  pickedUsers,
  userChips,
  valueAfterPick,
  valueAfterRemove,
} from '@velmora/core/custom-table/field-input/people-values';
import {
  NO_PERSON_FOUND,
  PERSON_SEARCH_PLACEHOLDER,
} from '@velmora/core/custom-table/field-input/pick-words';
import { personSearchText } from '@velmora/core/custom-table/field-input/pick-requests';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { ShownChips } from '@velmora/ui/form/chips/chips-input';
import { JdenticonAvatar } from '@velmora/ui/status/jdenticon-avatar';
import { useState } from 'react';
import { ChipsSearchPicker } from '../pick/chips-search-picker';
import { useTablePeopleSearch } from '../pick/pick-searches';

export interface FieldUserInputProps {
  field: CustomTableField;
  value: unknown;
  readonly?: boolean;
  /** Called with the ids of the picked people, or with null if there are none. */
  onChange: (value: string | string[] | null) => void;
}

/** The input of a 人員 field. */
export function FieldUserInput({ readonly = false, ...props }: FieldUserInputProps) {
  const { field, value } = props;
  // The search and the kept names live in a component of their own, so the read-only path runs
  // none of their hooks.
  if (!readonly) return <PeoplePickBox {...props} />;
  const chips = userChips(pickedUsers(field, value));
  // Without chips this is `false`, which React renders as nothing, so an empty field leaves no
  // empty, labelled list behind.
  return chips.length > 0 && <ShownChips aria-label={field.name} chips={chips} />;
}

function PeoplePickBox({ field, value, onChange }: Omit<FieldUserInputProps, 'readonly'>) {
  const search = useTablePeopleSearch();
  // Until the site has responded to a save, the new value contains only ids. So the names of the picked people are kept
  // here.
  const [known, setKnown] = useState(NO_KNOWN_PEOPLE);
  const picked = pickedUsers(field, value, known);
  // Without a table id there is nothing to search in. The picker is then told that it is not
  // ready, and the search itself would return an empty list without a request.
  const tableId = field.custom_table_id;
  return (
    <ChipsSearchPicker
      aria-label={field.name}
      chips={userChips(picked)}
      search={async (words) => (tableId === null ? [] : search(tableId, personSearchText(words)))}
      ready={tableId !== null}
      pickedIds={picked.map(({ id }) => id)}
      placeholder={PERSON_SEARCH_PLACEHOLDER}
      none={NO_PERSON_FOUND}
      renderOption={(person) => <PersonOption person={person} />}
      onPick={(person) => {
        // Both calls get `picked` from this render, which is the list before the pick, so the kept
        // names and the new value start from the same people.
        setKnown(knownAfterPick(known, picked, person));
        onChange(valueAfterPick(field, picked, person));
      }}
      onRemove={(id) => {
        setKnown(knownAfterRemove(known, picked));
        onChange(valueAfterRemove(field, picked, String(id)));
      }}
    />
  );
}

function PersonOption({ person: { name, email, avatarUrl } }: { person: TablePerson }) {
  return (
    <>
      {avatarUrl ? (
        <img src={avatarUrl} alt="" className="size-6 shrink-0 rounded-full object-cover" />
      ) : (
        <JdenticonAvatar name={name} size={24} className="size-6 shrink-0" />
      )}
      <span className="min-w-0">
        <span className="block truncate">{toVisibleText(name)}</span>
        <span className="block truncate text-xs text-muted">{toVisibleText(email)}</span>
      </span>
    </>
  );
}
