/*
 * Shows the owner of something, as plain text or as a field to pick another person. `useOwnerPick`
 * holds the search and the choice of where to search, and this component connects its results to
 * the inputs. A picked id goes to `pick`, and the parent learns of the new person through
 * `onPick`. The shown owner comes from the props, so the parent must pass the new one back.
 */
import { personFinderBox } from '@velmora/core/permission/grantee-picks';
import type { GranteeCandidate, GranteeKind, NamedPerson } from '@velmora/core/permission/permission-answer';
import {
  FIND_BY_EMAIL_PLACEHOLDER,
  FIND_BY_NAME_PLACEHOLDER,
} from '@velmora/core/permission/permission-words';
import type { FindPerson } from '@velmora/hooks/permission/person-finder-store';
import { useOwnerPick } from '@velmora/hooks/permission/use-owner-pick';
import { ComboboxSelect } from '@velmora/ui/form/combobox/combobox-select';
import { InputGroup } from '@velmora/ui/form/input-group';
import { Label } from '@velmora/ui/form/label';
import { NO_PASSWORD_MANAGER_PROPS } from '@velmora/ui/form/text-box/no-password-manager';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { useId } from 'react';

/**
 * One shared array, so that the default for `people` is the same object in each render. A new `[]`
 * each time would look like a change to any hook that compares it.
 */
const NOBODY: readonly GranteeCandidate[] = [];

export interface OwnerFieldProps {
  label: string;
  owner: NamedPerson | null;
  memberKind?: GranteeKind | null;
  people?: readonly GranteeCandidate[];
  /** The reason why `people` is incomplete, if it is. */
  unreadLine?: string | undefined;
  /**
   * The field is read-only unless the caller says otherwise.
   */
  mayChange?: boolean;
  findPerson?: FindPerson;
  onPick: (person: NamedPerson) => void;
}

export function OwnerField({
  label,
  owner,
  memberKind = null,
  people = NOBODY,
  unreadLine,
  mayChange = false,
  findPerson,
  onPick,
}: OwnerFieldProps) {
  const id = useId();
  // Runs before the early return below, because React needs the same hooks in each render even if
  // `mayChange` switches.
  const { modes, mode, chooseMode, findsByEmail, options, finder, search, pick } = useOwnerPick({
    memberKind,
    people,
    owner,
    findPerson,
    onPick,
  });

  // Without an owner the line is empty, and its minimum height keeps the space.
  if (!mayChange) {
    return (
      <Label label={label}>
        <p data-test="permission-owner" className="min-h-5 text-sm text-muted">
          {owner?.name}
        </p>
      </Label>
    );
  }

  // The select for the search range appears only if there are modes to choose from. Both inputs
  // ignore null, so clearing one never removes the owner. `unreadLine` is set before the finder's
  // props are spread, so a text from the finder takes precedence over it.
  return (
    <Label label={label} htmlFor={id}>
      <InputGroup>
        {modes.length > 0 && (
          <SelectGroup
            value={mode}
            options={modes}
            onChange={(value) => value !== null && chooseMode(String(value))}
            aria-label={`${label}的尋找範圍`}
            data-test="permission-owner-mode"
            className="w-28"
          />
        )}
        <ComboboxSelect
          {...NO_PASSWORD_MANAGER_PROPS}
          emptyText={unreadLine}
          {...personFinderBox(findsByEmail, finder.status, finder.refusal)}
          id={id}
          value={owner?.id}
          options={options}
          onChange={(value) => value !== null && pick(String(value))}
          onSearch={search}
          placeholder={findsByEmail ? FIND_BY_EMAIL_PLACEHOLDER : FIND_BY_NAME_PLACEHOLDER}
          aria-label={label}
          data-test="permission-owner-pick"
        />
      </InputGroup>
    </Label>
  );
}
