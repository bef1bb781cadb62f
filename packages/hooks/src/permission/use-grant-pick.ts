/*
 * Keeps which kind, candidate and permissions are selected, and derives from them the grant to be
 * added. The kind decides where the candidates come from: the given list, or the email search of
 * the person finder. The selection stores only a key, which is looked up again at each render
 * among the candidates offered then. `add` hands over the finished grant and clears only the
 * candidate.
 */
import { ANY_USER, grantChoices, granteeKey, kindsOfChoice } from '@velmora/core/permission/grantee-kinds';
import type { GrantPick } from '@velmora/core/permission/grantee-picks';
import type {
  Grant,
  GranteeCandidate,
  GranteeKind,
  PermissionOption,
} from '@velmora/core/permission/permission-answer';
import { OWNER_NEEDS_NO_GRANT } from '@velmora/core/permission/permission-words';
import { useLayoutEffect, useMemo, useState } from 'react';
import type { FindPerson } from './person-finder-store';
import { usePersonFinder } from './use-person-finder';

export interface GrantPickInput {
  kinds: readonly GranteeKind[];
  candidates: readonly GranteeCandidate[];
  permissionOptions: readonly PermissionOption[];
  /** If missing, 所有用戶 is not offered. */
  findPerson?: FindPerson;
  ownerId?: string | null;
}

/** The selection in the input of 權限管理. It is reset when one of the three lists is replaced by another one. */
export function useGrantPick({
  kinds,
  candidates,
  permissionOptions,
  findPerson,
  ownerId = null,
}: GrantPickInput) {
  const choices = grantChoices(kinds, findPerson !== undefined);
  const start: GrantPick = { kind: choices[0]?.value ?? null, candidateKey: null, words: [] };

  const [held, setHeld] = useState({ kinds, candidates, permissionOptions, pick: start });
  // The lists are compared by identity, so a caller that builds a new array at each render would
  // lose the selection each time.
  if (
    held.kinds !== kinds ||
    held.candidates !== candidates ||
    held.permissionOptions !== permissionOptions
  ) {
    // Set during rendering, so React renders again with the reset selection before anything is
    // shown.
    setHeld({ kinds, candidates, permissionOptions, pick: start });
  }
  const { pick } = held;
  const change = (part: Partial<GrantPick>) => setHeld((old) => ({ ...old, pick: { ...old.pick, ...part } }));

  const findsByEmail = pick.kind === ANY_USER.value;
  const finder = usePersonFinder({
    read: () => findPerson,
    isOn: () => findsByEmail,
    refusalOf: ({ id }) => (id === ownerId ? OWNER_NEEDS_NO_GRANT : null),
  });
  const { found, forget } = finder;
  // The finder has its own store, so its people and a pending search must be dropped separately.
  useLayoutEffect(() => forget(), [forget, kinds, candidates, permissionOptions]);

  const listed = useMemo(() => {
    const ofChoice = pick.kind === null ? [] : kindsOfChoice(pick.kind, kinds);
    return candidates.filter(({ kind }) => ofChoice.includes(kind));
  }, [pick.kind, kinds, candidates]);
  const offered = findsByEmail ? found : listed;
  // A key that is no longer offered gives null, so no grant can be added for it.
  const picked = offered.find((candidate) => granteeKey(candidate) === pick.candidateKey) ?? null;
  const grant: Grant | null = picked && {
    kind: picked.kind,
    id: picked.id,
    name: picked.name,
    words: [...pick.words],
  };

  return {
    choices,
    pick,
    findsByEmail,
    offered,
    picked,
    grant,
    finder,
    chooseKind(kind: string) {
      // Choosing the same kind again keeps the candidate. Another kind clears it, because the key
      // belongs to the old list.
      if (kind !== pick.kind) change({ kind, candidateKey: null });
    },
    /** Expects the `granteeKey` of the candidate. */
    chooseCandidate: (candidateKey: string | null) => change({ candidateKey }),
    choosePermissions: (ticked: readonly string[]) => change({ words: ticked }),
    /** The chosen kind and permissions stay selected for the next person or group. */
    add(onAdd: (grant: Grant) => void) {
      if (!grant || grant.words.length === 0) return;
      onAdd(grant);
      change({ candidateKey: null });
    },
  };
}
