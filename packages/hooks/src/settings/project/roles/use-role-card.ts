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
import { useAgainWhenOnline } from '../../../shared/use-again-when-online';
import { useLatest } from '../../../shared/use-latest';
import { useIsMounted } from '../../../shared/use-is-mounted';
import { useUnsavedForm } from '../../../shared/use-unsaved-work';
import { createRoleCardStore } from './role-card-store';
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

/**
 * The state of one card. It is kept when the role is created, and always belongs to the project of the first render.
 */
export function useRoleCard(input: RoleCardInput) {
  const { role, projectId, canManage, catalogSize, startOpen, removing } = input;
  const http = useHttpClient();
  const cache = useQueryClient();
  const isMounted = useIsMounted();
  const latest = useLatest(input);
  const [store] = useState(() =>
    createRoleCardStore({
      role,
      startOpen,
      save: roleSavesTo({ http, cache, projectId }),
      isRemoving: () => latest.read().removing,
      onSaved: (saved) => latest.read().onSaved(saved),
      onError(line, name) {
        if (isMounted()) latest.read().onError(line);
        else latest.read().onRefusedLate(lateRefusalOf(name, line));
      },
    }),
  );
  useEffect(() => store.getState().follow(role), [store, role]);
  // Changes that were made while the role was being deleted are saved if the delete fails.
  useEffect(() => {
    if (!removing) void store.getState().flush();
  }, [store, removing]);
  useEffect(
    () => () => {
      // If an input is removed during a composition, the end of the composition is not reported.
      store.getState().compose(false);
      void store.getState().end();
    },
    [store],
  );

  const { open, toggle, name, capabilities, editName, compose, editCapabilities, saveState } =
    useStore(store);
  // The card has no button that would save it.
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
