import type { FolderAllowance } from '@velmora/core/ai-agent/approval/tool-approval';
import { ALLOWANCE_KEYS, folderAllowancesOf } from '@velmora/core/ai-agent/environments/folder-allowances';
import { saveWorkFolderAllowances } from '@velmora/core/ai-agent/environments/work-folder-requests';
import type { FolderAllowances, WorkFolderView } from '@velmora/core/ai-agent/environments/work-folder-view';
import { WORK_FOLDER_WORDS } from '@velmora/core/ai-agent/environments/work-folder-words';
import { createLateRows } from '@velmora/core/async/late-rows';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createStore } from 'zustand/vanilla';

export interface FolderAllowanceState {
  shown: FolderAllowances;
  saving: boolean;
  /** Called with each synced row of the folder. */
  follow(folder: WorkFolderView): void;
  /** Resolves to the message to show, or to null if the allowance was saved or nothing was sent. */
  set(kind: FolderAllowance, on: boolean): Promise<string | null>;
}

export interface FolderAllowanceParts {
  http: HttpClient;
  folder: WorkFolderView;
  isOnline(): boolean;
}

/** The switches of one Work Folder. A saved value is shown until the row changes by sync. */
export const createFolderAllowanceStore = ({ http, folder, isOnline }: FolderAllowanceParts) =>
  createStore<FolderAllowanceState>()((set, get) => {
    const lateRows = createLateRows();
    let row = folder;
    const versionOf = (folder: WorkFolderView) => textOf(folder) + folder.updatedAt;

    return {
      shown: folderAllowancesOf(folder),
      saving: false,

      follow(newest) {
        // Comparing the allowances alone is not enough: if another device has switched one back meanwhile, the new row has
        // the same ones as the old row.
        const isChanged = versionOf(newest) !== versionOf(row);
        row = newest;
        if (isChanged && !lateRows.isLate(folder.id, textOf(newest)))
          set({ shown: folderAllowancesOf(newest) });
      },

      async set(kind, on) {
        if (get().saving || !isOnline()) return null;
        const before = get().shown;
        const change = { [ALLOWANCE_KEYS[kind]]: on };
        lateRows.pressed(folder.id, textOf({ ...before, ...change }));
        set({ saving: true });
        const outcome = await saveWorkFolderAllowances(http, folder.id, change);
        if (!outcome.ok) {
          set({ saving: false });
          return outcome.refusal ?? WORK_FOLDER_WORDS.notSaved;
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
