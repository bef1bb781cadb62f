import {
  mayDeleteRoleCard,
  roleCardCounts,
  roleCardReadOnly,
  roleCardTitle,
} from '@velmora/core/settings/project/roles/role-cards';
import type { ProjectRole } from '@velmora/core/settings/project/roles/role-requests';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../../http/http-client-context';
import { useLatest } from '../../../shared/use-latest';
import { useOnPage } from '../../../shared/use-on-page';
import { createRoleCardStore } from './role-card-store';
import { roleSavesTo } from './role-writes';

export interface RoleCardInput {
  role: ProjectRole;
  projectId: string;
  canManage: boolean;
  /** How many capabilities the catalog holds. */
  catalogSize: number;
  startOpen: boolean;
  /** Whether the role's delete is under way. */
  removing: boolean;
  onSaved(role: ProjectRole): void;
  onError(line: string): void;
  /** Tells of a refusal that came after the card had gone. */
  onRefusedLate(words: string): void;
}

/** One card, kept through the create of its role. It saves to the project for which it was first drawn. */
export function useRoleCard(input: RoleCardInput) {
  const { role, projectId, canManage, catalogSize, startOpen, removing } = input;
  const http = useHttpClient();
  const cache = useQueryClient();
  const isOnPage = useOnPage();
  const latest = useLatest(input);
  const [store] = useState(() =>
    createRoleCardStore({
      role,
      startOpen,
      save: roleSavesTo({ http, cache, projectId }),
      isRemoving: () => latest.read().removing,
      onSaved: (saved) => latest.read().onSaved(saved),
      onError(line, name) {
        if (isOnPage()) latest.read().onError(line);
        else latest.read().onRefusedLate(lateRefusalOf(name, line));
      },
    }),
  );
  // Edits that waited for the outcome of a delete go out if the role stays.
  useEffect(() => {
    if (!removing) void store.getState().flush();
  }, [store, removing]);
  useEffect(
    () => () => {
      // A box that is taken away in the middle of a composition never reports its end.
      store.getState().compose(false);
      void store.getState().end();
    },
    [store],
  );

  const { open, toggle, name, capabilities, editName, compose, editCapabilities, saveState } =
    useStore(store);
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
