import { errorMessage } from '@velmora/core/http/failure-lines';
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

/** One role's card, which saves itself. */
export interface RoleCardState extends RoleEdits {
  open: boolean;
  saveState: SaveState;
  toggle(): void;
  editName(name: string): void;
  /** An input method begins a composition, or ends it. Nothing is sent meanwhile. */
  compose(isComposing: boolean): void;
  editCapabilities(capabilities: string[]): void;
  /** Sends what waits for its pause. */
  flush(): Promise<void>;
  /** The card goes. */
  end(): Promise<void>;
}

export interface RoleCardParts {
  /** As it is when the card is first drawn: a later read does not write over what was typed. */
  role: ProjectRole;
  startOpen: boolean;
  save(save: RoleCardSave): Promise<ProjectRole>;
  /** Whether the role is being deleted, or has been. It takes no more edits then. */
  isRemoving(): boolean;
  onSaved(role: ProjectRole): void;
  /** With the name that stands in the card. */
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
    const clientKey = crypto.randomUUID();
    let isComposing = false;
    /** The capabilities whose ticks the site may not hold yet. */
    let changed: string[] = [];

    /** Shows what somebody else has changed since, but leaves the ticks that are still on their way. */
    function settle(sent: string[], kept: string[]): void {
      const { capabilities: drawn } = get();
      changed = changed.filter((value) => sent.includes(value) !== drawn.includes(value));
      set({ capabilities: withChanges(kept, drawn, changed) });
    }

    const saves = createDebouncedSave<RoleEdits>({
      timers,
      mayStart: () => !isComposing && !isRemoving(),
      async send(patch) {
        if (isRemoving()) throw new Error('The role is being deleted.');
        const { name, capabilities } = get();
        const sent = patch.capabilities ?? (roleId ? null : capabilities);
        try {
          const saved = await save({
            roleId,
            clientKey,
            patch,
            changedCapabilities: changed,
            drafts: { name, capabilities },
          });
          roleId = saved.id;
          if (sent) settle(sent, saved.capabilities);
          onSaved(saved);
        } catch (error) {
          if (!isRemoving()) onError(errorMessage(error, ROLE_SAVE_FAILED), get().name);
          throw error;
        }
      },
    });
    saves.store.subscribe(({ state }) => set({ saveState: state }));

    return {
      name: role.name,
      capabilities: role.capabilities,
      open: startOpen,
      saveState: 'idle',
      toggle: () => set(({ open }) => ({ open: !open })),
      editName(name) {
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
      flush: saves.flush,
      end: saves.end,
    };
  });
}
