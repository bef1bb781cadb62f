import type { FolderAllowance } from '@velmora/core/ai-agent/approval/tool-approval';
import { ALLOWANCE_KEYS, folderAllowancesOf } from '@velmora/core/ai-agent/environments/folder-allowances';
import { saveEnvironmentAllowances } from '@velmora/core/ai-agent/environments/allowance-requests';
import type { FolderAllowances, EnvironmentView } from '@velmora/core/ai-agent/environments/environment-view';
import { ENVIRONMENT_WORDS } from '@velmora/core/ai-agent/environments/environment-words';
import { createLateRows } from '@velmora/core/async/late-rows';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createStore } from 'zustand/vanilla';

export interface FolderAllowanceState {
  shown: FolderAllowances;
  saving: boolean;
  /** Called with each synced row of the Environment. */
  follow(environment: EnvironmentView): void;
  /** Resolves to the message to show, or to null if the allowance was saved or nothing was sent. */
  set(kind: FolderAllowance, on: boolean): Promise<string | null>;
}

export interface FolderAllowanceParts {
  http: HttpClient;
  environment: EnvironmentView;
  isOnline(): boolean;
}

/** The switches of one Environment. A saved value is shown until the row changes by sync. */
export const createFolderAllowanceStore = ({ http, environment, isOnline }: FolderAllowanceParts) =>
  createStore<FolderAllowanceState>()((set, get) => {
    const lateRows = createLateRows();
    let row = environment;
    const versionOf = (environment: EnvironmentView) => textOf(environment) + environment.updatedAt;

    return {
      shown: folderAllowancesOf(environment),
      saving: false,

      follow(newest) {
        // Comparing the allowances alone is not enough: if another device has switched one back meanwhile, the new row has
        // the same ones as the old row.
        const isChanged = versionOf(newest) !== versionOf(row);
        row = newest;
        if (isChanged && !lateRows.isLate(environment.id, textOf(newest)))
          set({ shown: folderAllowancesOf(newest) });
      },

      async set(kind, on) {
        if (get().saving || !isOnline()) return null;
        const before = get().shown;
        const change = { [ALLOWANCE_KEYS[kind]]: on };
        lateRows.pressed(environment.id, textOf({ ...before, ...change }));
        set({ saving: true });
        const outcome = await saveEnvironmentAllowances(http, environment.id, change);
        if (!outcome.ok) {
          set({ saving: false });
          return outcome.refusal ?? ENVIRONMENT_WORDS.notSaved;
        }
        const { allow_writes, allow_commands, allow_recordings } = outcome.value;
        const saved = {
          allowWrites: allow_writes,
          allowCommands: allow_commands,
          allowRecordings: allow_recordings,
        };
        // A row that has changed the switches meanwhile is newer.
        set({ saving: false, ...(get().shown === before && { shown: saved }) });
        return null;
      },
    };
  });

const textOf = (allowances: FolderAllowances) => JSON.stringify(folderAllowancesOf(allowances));
