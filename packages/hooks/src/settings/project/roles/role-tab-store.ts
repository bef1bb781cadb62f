import { lateFailureLine } from '@velmora/core/ai-agent/settings/lists/list-words';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import {
  NEW_ROLE_CARD,
  type RoleCardKeys,
  type RoleCardOnList,
} from '@velmora/core/settings/project/roles/role-cards';
import { roleDeleteSendsAnswer } from '@velmora/core/settings/project/roles/role-delete-cost';
import type { ProjectRole, RoleDeleteCost } from '@velmora/core/settings/project/roles/role-requests';
import { ROLE_DELETE_COST_FAILED, ROLE_DELETE_FAILED } from '@velmora/core/settings/project/roles/role-words';
import { createStore } from 'zustand/vanilla';
import type { ViewDeletionFlow } from '../../../permission/view-deletion-flow';

export interface RoleTabState {
  /** The card of a new role, until the role was created. */
  newCard: RoleCardOnList | null;
  /** The React keys of the roles that were created on this tab. */
  cardKeys: RoleCardKeys;
  /** The key of the card that is open at first. */
  openedKey: string | null;
  /** The error message of the tab, or an empty text. */
  writeError: string;
  /** The role for which the question about deleting is open. */
  deleting: ProjectRole | null;
  deleteCost: { roleId: string; cost: RoleDeleteCost } | null;
  /** The roles that are being deleted or were deleted. */
  removingIds: ReadonlySet<string>;
}

export interface RoleTabCommands {
  addRole(): void;
  saved(cardKey: string, role: ProjectRole): void;
  failed(line: string): void;
  askDelete(role: ProjectRole): Promise<void>;
  cancelDelete(): void;
  confirmDelete(): Promise<void>;
  confirmViewDeletion(): Promise<void>;
}

/** What the open question shows. Null while it is being read. */
export const shownDeleteCost = ({
  deleting,
  deleteCost,
}: Pick<RoleTabState, 'deleting' | 'deleteCost'>): RoleDeleteCost | null =>
  deleting && deleteCost?.roleId === deleting.id ? deleteCost.cost : null;

export interface RoleTabParts {
  readCost(roleId: string): Promise<RoleDeleteCost>;
  roleDelete: ViewDeletionFlow<ProjectRole>;
  /** Whether the tab is still on the screen. Otherwise a refused deletion is reported in a toast. */
  isShown(): boolean;
}

export function createRoleTabStore({ readCost, roleDelete, isShown }: RoleTabParts) {
  return createStore<RoleTabState & RoleTabCommands>((set, get) => {
    const latestQuestion = createLatestGate();
    let cardsAdded = 0;

    const mark = (id: string, isRemoving: boolean) => {
      const others = [...get().removingIds].filter((other) => other !== id);
      set({ removingIds: new Set(isRemoving ? [...others, id] : others) });
    };

    async function remove({ id, name }: ProjectRole, send: () => Promise<boolean>): Promise<void> {
      mark(id, true);
      try {
        if (!(await send())) mark(id, false);
      } catch (error) {
        mark(id, false);
        const reason = errorMessage(error, ROLE_DELETE_FAILED);
        if (isShown()) set({ writeError: reason });
        else pageUnsavedWork.offerTypedText('', lateFailureLine(name, ROLE_DELETE_FAILED, reason));
      }
    }

    return {
      newCard: null,
      cardKeys: {},
      openedKey: null,
      writeError: '',
      deleting: null,
      deleteCost: null,
      removingIds: new Set(),

      addRole() {
        if (get().newCard) return;
        const key = `new-${++cardsAdded}`;
        set({ newCard: { key, role: NEW_ROLE_CARD }, openedKey: key });
      },
      saved(cardKey, role) {
        const { newCard, cardKeys } = get();
        const isMade = newCard?.key === cardKey;
        set({
          writeError: '',
          ...(isMade && { newCard: null, cardKeys: { ...cardKeys, [role.id]: cardKey } }),
        });
      },
      failed: (writeError) => set({ writeError }),

      async askDelete(role) {
        const isNewest = latestQuestion.begin();
        set({ deleting: role, deleteCost: null });
        try {
          const cost = await readCost(role.id);
          if (isNewest()) set({ deleteCost: { roleId: role.id, cost } });
        } catch (error) {
          if (isNewest()) set({ deleting: null, writeError: errorMessage(error, ROLE_DELETE_COST_FAILED) });
        }
      },
      cancelDelete() {
        latestQuestion.begin();
        set({ deleting: null });
      },
      async confirmDelete() {
        const { deleting: role } = get();
        const cost = shownDeleteCost(get());
        // Without `cost`, the person has not seen what would be deleted too.
        if (!role || !cost) return;
        get().cancelDelete();
        await remove(role, () => roleDelete.send(role, roleDeleteSendsAnswer(cost)));
      },
      async confirmViewDeletion() {
        const role = roleDelete.store.getState().stranded?.target;
        if (role && !get().removingIds.has(role.id)) await remove(role, roleDelete.confirm);
      },
    };
  });
}
