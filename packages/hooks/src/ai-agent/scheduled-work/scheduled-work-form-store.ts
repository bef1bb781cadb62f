import { errorMessage, failedWords } from '@velmora/core/http/failure-lines';
import { failedRead, READING, loadedRead, type Read } from '@velmora/core/async/read';
import { createStore, type StoreApi } from 'zustand/vanilla';

import {
  createOwnScheduledWork,
  readScheduledWorkConversations,
  type SavedOrRefused,
  saveOwnScheduledWork,
  type ScheduledWorkConversation,
} from '@velmora/core/ai-agent/scheduled-work/own-scheduled-work';
import type { OwnedScheduledWorkRow } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import {
  formAfterSave,
  newScheduledWorkDraftOf,
  newScheduledWorkForm,
  newScheduledWorkFormChanged,
  scheduledWorkFormChanged,
  scheduledWorkFormOf,
  type ScheduledWorkFormValues,
  type SetScheduledWorkField,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-form';
import {
  CONVERSATIONS_NOT_READ,
  SCHEDULED_WORK_SAVE_FAILED,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import type { HttpClient } from '@velmora/core/http/http-client';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { CurrentTimeZone } from '@velmora/core/platform/platform-interfaces';

import type { OwnScheduledWorkStore } from './own-scheduled-work-store';

export interface ScheduledWorkFormState {
  /** The saved row with which the form was filled. Null for a new work. */
  row: OwnedScheduledWorkRow | null;
  /** True until the address of a newly created work is open, so that its form stays on the screen. */
  isNew: boolean;
  /** Grows with each work that is opened. A new work keeps its number when it is first saved. */
  opening: number;
  /** The conversation that is picked for a new work. May be empty. */
  conversationId: string;
  conversations: Read<readonly ScheduledWorkConversation[]>;
  form: ScheduledWorkFormValues | null;
  saving: boolean;
  refusal: string | null;
  saved: boolean;
  /** Does not change the form if it already shows the same work with unsaved changes. */
  open(row: OwnedScheduledWorkRow): void;
  /** Does not change the form if it already shows a work that is not saved yet. */
  startNew(): Promise<void>;
  pickConversation(id: string): void;
  set: SetScheduledWorkField;
  /** Resolves to the id of a newly created work, otherwise to null. */
  save(): Promise<string | null>;
  hasChanges(): boolean;
}

export type ScheduledWorkFormStore = StoreApi<ScheduledWorkFormState>;

export interface ScheduledWorkFormParts {
  http: HttpClient;
  currentTimeZone: CurrentTimeZone | null;
  list: OwnScheduledWorkStore;
}

const NO_OUTCOME = { refusal: null, saved: false };

/** The form of a saved or a new Scheduled Work. */
export function createScheduledWorkFormStore({
  http,
  currentTimeZone,
  list,
}: ScheduledWorkFormParts): ScheduledWorkFormStore {
  const deviceTimeZone = () => currentTimeZone?.zone() || '';
  const conversationReads = createLatestGate();
  // Tells after a save whether the form is still open. Opening another work closes the gate.
  const sendingForm = createLatestGate();

  return createStore<ScheduledWorkFormState>()((set, get) => {
    async function readConversations(): Promise<void> {
      const isLatest = conversationReads.begin();
      if (get().conversations.state === 'failed') set({ conversations: READING });
      const read = await readScheduledWorkConversations(http).then(loadedRead, (error: unknown) =>
        failedRead(errorMessage(error, CONVERSATIONS_NOT_READ), () => void readConversations()),
      );
      // If a later read fails, the conversations that are already listed stay.
      if (isLatest() && (read.state === 'loaded' || get().conversations.state !== 'loaded'))
        set({ conversations: read });
    }

    return {
      row: null,
      isNew: false,
      opening: 0,
      conversationId: '',
      conversations: READING,
      form: null,
      saving: false,
      ...NO_OUTCOME,

      open(row) {
        const isSameWork = get().row?.workflow_id === row.workflow_id;
        if (isSameWork && get().hasChanges()) return set({ isNew: false });

        if (!isSameWork) {
          sendingForm.begin();
          set({ opening: get().opening + 1 });
        }
        const saved = isSameWork && get().saved;
        set({ row, isNew: false, conversationId: '', form: scheduledWorkFormOf(row), refusal: null, saved });
      },

      async startNew() {
        const { isNew, row } = get();
        // If there is a row, the new work of this form was created after the person had left it, so the next one needs
        // an empty form.
        if (!isNew || row) {
          sendingForm.begin();
          set({
            row: null,
            isNew: true,
            opening: get().opening + 1,
            conversationId: '',
            form: newScheduledWorkForm(deviceTimeZone()),
            ...NO_OUTCOME,
          });
        }
        if (!list.getState().isOnline()) return;

        await readConversations();
      },

      pickConversation: (conversationId) => set({ conversationId, ...NO_OUTCOME }),

      set(field, value) {
        const { form } = get();
        if (form) set({ form: { ...form, [field]: value }, ...NO_OUTCOME });
      },

      async save() {
        const { row, form: sent, conversationId, saving } = get();
        if (saving || !sent || !list.getState().isOnline()) return null;

        const isStillOpen = sendingForm.begin();
        set({ saving: true, ...NO_OUTCOME });
        const request = row
          ? saveOwnScheduledWork(http, row, sent)
          : createOwnScheduledWork(http, newScheduledWorkDraftOf(sent, conversationId));
        const outcome = await request.catch((error: unknown): SavedOrRefused => {
          // The list shows whether the site has saved it. Otherwise the person might enter a new work once more.
          if (mayHaveBeenDone(error)) void list.getState().load();
          return { kind: 'refused', sentence: failedWords(error, SCHEDULED_WORK_SAVE_FAILED) };
        });

        if (outcome.kind === 'refused') {
          set({ saving: false, ...(isStillOpen() && { refusal: outcome.sentence }) });
          return null;
        }

        if (isStillOpen()) {
          const form = formAfterSave(outcome.row, sent, get().form ?? sent);
          const saved = !scheduledWorkFormChanged(outcome.row, form);
          set({ row: outcome.row, form, saved });
        }
        list.getState()[row ? 'put' : 'add'](outcome.row);
        set({ saving: false });
        return row ? null : outcome.row.workflow_id;
      },

      hasChanges() {
        const { row, form, conversationId } = get();
        if (!form) return false;
        return row
          ? scheduledWorkFormChanged(row, form)
          : newScheduledWorkFormChanged(form, conversationId, deviceTimeZone());
      },
    };
  });
}
