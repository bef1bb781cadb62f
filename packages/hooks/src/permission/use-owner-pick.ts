import { ANY_USER } from '@velmora/core/permission/grantee-kinds';
import {
  ownerMode,
  ownerModeAfterSearch,
  ownerModeOptions,
  ownerOffered,
  ownerOptions,
} from '@velmora/core/permission/grantee-picks';
import type { GranteeCandidate, GranteeKind, NamedPerson } from '@velmora/core/permission/permission-answer';
import { useMemo, useState } from 'react';
import type { FindPerson } from './person-finder-store';
import { usePersonFinder } from './use-person-finder';

export interface OwnerPickInput {
  memberKind: GranteeKind | null;
  people: readonly GranteeCandidate[];
  owner: NamedPerson | null;
  findPerson?: FindPerson;
  onPick: (person: NamedPerson) => void;
}

/** The input 擁有者 for choosing a new owner, either from the members of the place or from all people by email address. */
export function useOwnerPick({ memberKind, people, owner, findPerson, onPick }: OwnerPickInput) {
  const [pickedMode, chooseMode] = useState<string | null>(null);
  const modes = ownerModeOptions(memberKind, findPerson !== undefined);
  const mode = ownerMode(modes, pickedMode);
  const findsByEmail = mode === ANY_USER.value;
  const finder = usePersonFinder({ read: () => findPerson, isOn: () => findsByEmail });
  const offered = ownerOffered(mode, people, finder.found);
  const options = useMemo(() => ownerOptions(offered, owner), [offered, owner]);

  return {
    modes,
    mode,
    chooseMode,
    findsByEmail,
    offered,
    options,
    finder,
    search(typed: string) {
      // The input reports an empty text when it is mounted, before the members were read, so that is ignored.
      if (typed.trim() !== '') chooseMode(ownerModeAfterSearch(mode, pickedMode));
      finder.search(typed);
    },
    pick(personId: string) {
      const person = offered.find(({ id }) => id === personId);
      if (person) onPick({ id: person.id, name: person.name });
    },
  };
}
