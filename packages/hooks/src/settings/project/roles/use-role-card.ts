import {
  isNewRoleCard,
  mayDeleteRoleCard,
  roleCardCounts,
  roleCardReadOnly,
  roleCardTitle,
  tickWaitsForName,
} from '@velmora/core/settings/project/roles/role-cards';
import type { ProjectRole } from '@velmora/core/settings/project/roles/role-requests';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../../http/http-client-context';
import { type Holder, holdValue } from '../../../shared/hold-value';
import { useAgainWhenOnline } from '../../../shared/use-again-when-online';
import { useLatest } from '../../../shared/use-latest';
import { useUnsavedForm } from '../../../shared/use-unsaved-work';
import { createRoleCardStore, type RoleCardParts } from './role-card-store';
import { roleSavesTo } from './role-writes';

export interface RoleCardInput {
  role: ProjectRole;
  projectId: string;
  canManage: boolean;
  /** The number of permissions that exist. */
  catalogSize: number;
  startOpen: boolean;
  /** Whether the role is being deleted. */
  removing: boolean;
  onSaved(role: ProjectRole): void;
  onError(line: string): void;
  /** Called if a save is refused after the card was removed. */
  onRefusedLate(words: string): void;
}

type RoleCard = ReturnType<typeof createRoleCard>;

/**
 * The cards that were closed before their last edits were saved, by the role's id. If such a card is opened again
 * meanwhile, it continues with the typed values, and not with the older ones of the site.
 */
const closedWhileSaving = new Map<string, RoleCard>();

function createRoleCard(
  { role, startOpen }: RoleCardInput,
  save: RoleCardParts['save'],
  component: RoleCardComponent,
) {
  /** The component that shows the card, or showed it last. */
  const shownBy = holdValue(component);
  const input = () => shownBy.read().input.read();
  const store = createRoleCardStore({
    role,
    startOpen,
    save,
    isRemoving: () => input().removing,
    onSaved: (saved) => input().onSaved(saved),
    onError(line, name) {
      if (shownBy.read().isMounted.read()) input().onError(line);
      else input().onRefusedLate(lateRefusalOf(name, line));
    },
  });
  return { store, shownBy };
}

interface RoleCardComponent {
  input: Holder<RoleCardInput>;
  /** Also true while its app is disappearing, because the card then still sends a refused edit once more. */
  isMounted: Holder<boolean>;
}

/**
 * The state of one card. It is kept when the role is created, and always belongs to the project of the first render.
 */
export function useRoleCard(input: RoleCardInput) {
  const { role, projectId, canManage, catalogSize, removing } = input;
  const http = useHttpClient();
  const cache = useQueryClient();
  const latest = useLatest(input);
  const [component] = useState((): RoleCardComponent => ({ input: latest, isMounted: holdValue(false) }));
  const [card] = useState(
    () =>
      closedWhileSaving.get(role.id) ??
      createRoleCard(input, roleSavesTo({ http, cache, projectId }), component),
  );
  const { store } = card;
  useEffect(() => store.getState().follow(role), [store, role]);
  // Changes that were made while the role was being deleted are saved if the delete fails.
  useEffect(() => {
    if (!removing) void store.getState().flush();
  }, [store, removing]);
  useEffect(() => {
    card.shownBy.set(component);
    component.isMounted.set(true);
    return () => {
      component.isMounted.set(false);
      const { compose, flush, forget } = store.getState();
      // If an input is removed during a composition, the end of the composition is not reported.
      compose(false);
      const { id } = latest.read().role;
      if (id) closedWhileSaving.set(id, card);
      void flush().then(() => {
        if (card.shownBy.read() !== component) return;
        closedWhileSaving.delete(id);
        forget();
      });
    };
  }, [card, store, component, latest]);

  const { open, toggle, name, capabilities, editName, compose, editCapabilities, saveState } =
    useStore(store);
  // The card has no button for saving, so a failed save is repeated when the connection returns.
  useAgainWhenOnline(saveState === 'error' ? () => void store.getState().flush() : undefined);
  // The site only creates a role once it has a name.
  useUnsavedForm({
    hasUnsaved: tickWaitsForName(isNewRoleCard(role), name) && capabilities.length > 0,
    words: () => '',
  });
  return {
    fold: { open, toggle },
    drafts: { name, capabilities, editName, compose, editCapabilities },
    shown: {
      title: roleCardTitle(role, name),
      counts: roleCardCounts(role.member_count, capabilities.length, catalogSize),
      readOnly: roleCardReadOnly(role, canManage),
      mayDelete: mayDeleteRoleCard(role, canManage),
    },
    saveState,
  };
}
