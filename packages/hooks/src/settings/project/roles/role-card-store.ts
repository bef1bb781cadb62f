import { errorMessage } from '@velmora/core/http/failure-lines';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { createDebouncedSave, type SaveState } from '@velmora/core/save/debounced-save';
import { isNewRoleCard, tickWaitsForName } from '@velmora/core/settings/project/roles/role-cards';
import type { ProjectRole, RoleEdits } from '@velmora/core/settings/project/roles/role-requests';
import { ROLE_SAVE_FAILED } from '@velmora/core/settings/project/roles/role-words';
import { withChanges } from '@velmora/core/settings/project/with-changes';
import type { Timers } from '@velmora/core/time/timers';
import { createStore } from 'zustand/vanilla';
import type { RoleCardSave } from './role-writes';

const NAME_PAUSE_MS = 600;
const TICK_PAUSE_MS = 50;

/** The card of a role. It saves itself. */
export interface RoleCardState extends RoleEdits {
  open: boolean;
  saveState: SaveState;
  toggle(): void;
  editName(name: string): void;
  /** Called when an input method begins or ends a composition. Nothing is saved in between. */
  compose(isComposing: boolean): void;
  editCapabilities(capabilities: string[]): void;
  /** Shows what others have changed, but keeps the changes that are not saved yet. */
  follow(role: ProjectRole): void;
  /** Saves now, without waiting for the pause. */
  flush(): Promise<void>;
  /** Drops the changes that could not be saved. */
  forget(): void;
}

export interface RoleCardParts {
  /** The role when the card was mounted. */
  role: ProjectRole;
  startOpen: boolean;
  save(save: RoleCardSave): Promise<ProjectRole>;
  /** Whether the role is being deleted or was deleted. Its changes are then no longer saved. */
  isRemoving(): boolean;
  onSaved(role: ProjectRole): void;
  /** `name` is the one that the card shows. */
  onError(line: string, name: string): void;
  timers?: Timers;
}

export function createRoleCardStore({
  role,
  startOpen,
  save,
  isRemoving,
  onSaved,
  onError,
  timers,
}: RoleCardParts) {
  return createStore<RoleCardState>((set, get) => {
    let roleId = role.id;
    let isComposing = false;
    /** The name that was last read or saved. Null after a save without a response. */
    let nameOnSite: string | null = role.name;
    /** Whether the name was typed since the last save. */
    let isNameTyped = false;
    /** The permissions that were changed and may not be saved yet. */
    let changed: string[] = [];

    function follow({ name, capabilities }: ProjectRole): void {
      const drawn = get();
      set({ capabilities: withChanges(capabilities, drawn.capabilities, changed) });
      if (isComposing || isNameTyped) return;
      if (drawn.name.trim() !== name) set({ name });
      nameOnSite = name;
    }

    let isUnsure = false;
    const saves = createDebouncedSave<RoleEdits>({
      timers,
      mayStart: () => !isComposing && !isRemoving(),
      async send(patch) {
        if (isRemoving()) throw new Error('The role is being deleted.');
        const { name, capabilities } = get();
        const sendsCapabilities = !roleId || Boolean(patch.capabilities);
        try {
          const saved = await save({
            roleId,
            // `changed` belongs to the permissions of this moment, and not to those of an earlier press.
            patch: sendsCapabilities ? { ...patch, capabilities } : patch,
            nameBefore: nameOnSite,
            changedCapabilities: changed,
            drafts: { name, capabilities },
          });
          roleId = saved.id;
          const drawn = get();
          if (sendsCapabilities)
            changed = changed.filter(
              (value) => capabilities.includes(value) !== drawn.capabilities.includes(value),
            );
          nameOnSite = saved.name;
          if (patch.name !== undefined) isNameTyped = drawn.name !== patch.name;
          follow(saved);
          onSaved(saved);
        } catch (error) {
          isUnsure = mayHaveBeenDone(error);
          if (isUnsure) nameOnSite = null;
          if (!isRemoving()) onError(errorMessage(error, ROLE_SAVE_FAILED), get().name);
          throw error;
        }
      },
    });
    // `onError` has already told that nobody knows whether the card was saved.
    saves.store.subscribe(({ state }) => set({ saveState: state === 'error' && isUnsure ? 'idle' : state }));

    return {
      name: role.name,
      capabilities: role.capabilities,
      open: startOpen,
      saveState: 'idle',
      toggle: () => set(({ open }) => ({ open: !open })),
      editName(name) {
        isNameTyped = true;
        set({ name });
        saves.queue({ name }, NAME_PAUSE_MS);
      },
      compose(isOn) {
        isComposing = isOn;
        if (!isOn) saves.queue({}, NAME_PAUSE_MS);
      },
      editCapabilities(capabilities) {
        const { capabilities: before } = get();
        const ticked = [...before, ...capabilities].filter(
          (value) => before.includes(value) !== capabilities.includes(value),
        );
        changed = [...new Set([...changed, ...ticked])];
        set({ capabilities });
        if (!tickWaitsForName(isNewRoleCard({ id: roleId }), get().name))
          saves.queue({ capabilities }, TICK_PAUSE_MS);
      },
      follow,
      flush: saves.flush,
      forget: saves.forget,
    };
  });
}
