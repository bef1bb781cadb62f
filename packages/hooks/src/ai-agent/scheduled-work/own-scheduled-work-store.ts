import { createStore, type StoreApi } from 'zustand/vanilla';

import { readOwnScheduledWork } from '@velmora/core/ai-agent/scheduled-work/own-scheduled-work';
import type { OwnedScheduledWorkRow } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import {
  DELETE_FAILED,
  deleteScheduledWorkQuestion,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import {
  lateScheduledWorkChanges,
  switchScheduledWork,
  withWorkSwitched,
} from '@velmora/core/ai-agent/scheduled-work/switch-scheduled-work';
import { failedWords, NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { AskToConfirm, Connectivity } from '@velmora/core/platform/platform-interfaces';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { compareNames } from '@velmora/core/text/compare-names';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { deleteWorkflow } from '@velmora/core/workflow/workflow-requests';

export interface OwnScheduledWorkState {
  /** Sorted by name. They are kept if a later read fails or cannot be sent. */
  rows: readonly OwnedScheduledWorkRow[];
  loaded: boolean;
  loadFailed: boolean;
  needsConnection: boolean;
  online: boolean;
  switchFailure: string | null;
  deleteFailure: string | null;
  /** The Scheduled Work for which a failure is shown. */
  failedWorkflowId: string | null;
  /** The Scheduled Work that the person has deleted last. */
  deletedId: string | null;
  load(): Promise<void>;
  /** Follows the connectivity and late changes. Returns the function that stops it. */
  follow(): () => void;
  isOnline(): boolean;
  switchActive(workflowId: string, on: boolean): Promise<void>;
  /** Asks for confirmation. Resolves to whether the work was deleted. */
  remove(workflowId: string): Promise<boolean>;
  /** Replaces the row if it is still in the list. */
  put(row: OwnedScheduledWorkRow): void;
  add(row: OwnedScheduledWorkRow): void;
}

export type OwnScheduledWorkStore = StoreApi<OwnScheduledWorkState>;

export interface OwnScheduledWorkParts {
  http: HttpClient;
  /** If missing, the device counts as online. */
  connectivity?: Connectivity | null;
  askToConfirm: AskToConfirm;
  /** Whether the list is still on the screen. If not, a failure is shown in a toast. */
  isShown(): boolean;
}

const NO_FAILURE = { switchFailure: null, deleteFailure: null, failedWorkflowId: null };

/** All Scheduled Work of the person. It is not stored on the device, so nothing is read or changed offline. */
export function createOwnScheduledWorkStore({
  http,
  connectivity,
  askToConfirm,
  isShown,
}: OwnScheduledWorkParts): OwnScheduledWorkStore {
  const loads = createLatestGate();
  /** The number of finished writes. A list that was requested before the last one may be out of date. */
  let writes = 0;
  const noteWrite = () => {
    writes += 1;
    if (!isShown()) lateScheduledWorkChanges.tell();
  };
  const isOnline = () => connectivity?.isOnline() ?? true;

  return createStore<OwnScheduledWorkState>()((set, get) => {
    const rowOf = (workflowId: string) => get().rows.find((row) => row.workflow_id === workflowId);
    const rowsWithout = (workflowId: string) => get().rows.filter((row) => row.workflow_id !== workflowId);

    function showFailure(workflowId: string, of: 'switchFailure' | 'deleteFailure', words: string) {
      set({ ...NO_FAILURE, [of]: words, failedWorkflowId: workflowId });
      if (!isShown()) pageUnsavedWork.offerTypedText('', lateRefusalOf(rowOf(workflowId)?.name ?? '', words));
      if (words === NO_RESPONSE_WORDS) void get().load();
    }
    /** Whether the shown failure only says that there was no response. The next read shows what the site has. */
    const isUnsure = () => [get().switchFailure, get().deleteFailure].includes(NO_RESPONSE_WORDS);

    return {
      rows: [],
      loaded: false,
      loadFailed: false,
      needsConnection: false,
      online: isOnline(),
      ...NO_FAILURE,
      deletedId: null,
      isOnline,

      async load() {
        const isLatest = loads.begin();
        if (!isOnline()) return set({ loaded: true, loadFailed: false, needsConnection: true });

        let rows: OwnedScheduledWorkRow[] | null;
        let writesBefore: number;
        do {
          writesBefore = writes;
          rows = await readOwnScheduledWork(http).catch(() => null);
          if (!isLatest()) return;
        } while (rows && writes !== writesBefore);
        set({
          ...(rows && { rows: inNameOrder(rows), ...(isUnsure() && NO_FAILURE) }),
          loaded: true,
          loadFailed: rows === null,
          needsConnection: false,
        });
      },

      follow() {
        const endRereads = lateScheduledWorkChanges.on(() => void get().load());
        if (!connectivity) return endRereads;

        set({ online: connectivity.isOnline() });
        const endConnectivity = connectivity.subscribe((online) => {
          const before = get();
          set({ online });
          if (online && !before.online && (before.needsConnection || before.loadFailed)) void before.load();
        });
        return () => {
          endRereads();
          endConnectivity();
        };
      },

      async switchActive(workflowId, on) {
        if (!isOnline()) return;
        set(NO_FAILURE);

        const { failure } = await switchScheduledWork(http, get().rows, workflowId, on);
        if (failure !== null) return showFailure(workflowId, 'switchFailure', failure);

        // The rows may have changed during the request.
        set({ rows: withWorkSwitched(get().rows, workflowId, on) });
        noteWrite();
        await get().load();
      },

      async remove(workflowId) {
        const row = rowOf(workflowId);
        if (!row || !isOnline()) return false;
        set(NO_FAILURE);
        if (!(await askToConfirm.ask(deleteScheduledWorkQuestion(row.name)))) return false;

        try {
          await deleteWorkflow(http, workflowId);
        } catch (error) {
          showFailure(workflowId, 'deleteFailure', failedWords(error, DELETE_FAILED));
          return false;
        }
        noteWrite();
        set({ rows: rowsWithout(workflowId), deletedId: workflowId });
        return true;
      },

      put(row) {
        if (rowOf(row.workflow_id)) get().add(row);
        else noteWrite();
      },

      add(row) {
        noteWrite();
        set({ rows: inNameOrder([...rowsWithout(row.workflow_id), row]) });
      },
    };
  });
}

function inNameOrder(rows: readonly OwnedScheduledWorkRow[]): OwnedScheduledWorkRow[] {
  return rows.toSorted(
    (one, other) => compareNames(one.name, other.name) || one.workflow_id.localeCompare(other.workflow_id),
  );
}
