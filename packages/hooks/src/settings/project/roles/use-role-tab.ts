/*
 * Joins the query for a project's roles with a local store and a delete flow, and returns what a
 * screen needs to draw the role cards. The store and the flow are created together once and share
 * the mounted check, and the store is handed the flow for its deletes. On each render the roles
 * from the query are merged with the store's new card and card keys, then marked as open or being
 * deleted.
 */
import { useQueryClient } from '@tanstack/react-query';
import { roleCardsOf } from '@velmora/core/settings/project/roles/role-cards';
import { type ProjectRole, readRoleDeleteCost } from '@velmora/core/settings/project/roles/role-requests';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../../http/http-client-context';
import { createViewDeletionFlow } from '../../../permission/view-deletion-flow';
import { useIsMounted } from '../../../shared/use-is-mounted';
import { rereadIfMissing } from '../reread-if-missing';
import { createRoleTabStore, shownDeleteCost } from './role-tab-store';
import { roleDeleteOn } from './role-writes';
import { useRoles } from './roles-query';

/** The roles of a project, and the functions for adding and deleting one. */
export function useRoleTab(projectId: string) {
  const http = useHttpClient();
  const cache = useQueryClient();
  const roles = useRoles(projectId);
  const isMounted = useIsMounted();
  // The initializer runs only on the first render, so the flow and the store keep that render's
  // projectId, while useRoles follows the current one.
  const [{ roleDelete, store }] = useState(() => {
    const flow = createViewDeletionFlow<ProjectRole>(
      roleDeleteOn({ http, cache, projectId }),
      ({ id }) => id,
      isMounted,
    );
    const readCost = (id: string) =>
      rereadIfMissing(cache, projectId, readRoleDeleteCost(http, projectId, id));
    return {
      roleDelete: flow,
      store: createRoleTabStore({ readCost, roleDelete: flow, isShown: isMounted }),
    };
  });
  const tab = useStore(store);
  // The selector limits re-renders from the flow's store to changes of stranded.
  const stranded = useStore(roleDelete.store, (state) => state.stranded);

  return {
    roles,
    cards: roles.data
      ? roleCardsOf(roles.data.data, tab.newCard, tab.cardKeys).map(({ key, role }) => ({
          key,
          role,
          startOpen: key === tab.openedKey,
          removing: tab.removingIds.has(role.id),
        }))
      : [],
    tab,
    shownCost: shownDeleteCost(tab),
    viewDeletion: {
      stranded: stranded?.views ?? null,
      cancel: roleDelete.cancel,
      sending: stranded !== null && tab.removingIds.has(stranded.target.id),
    },
  };
}
