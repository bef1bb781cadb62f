import type { QueryClient } from '@tanstack/react-query';
import { failedWords, serverMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { saveWorkflowSettings } from '@velmora/core/workflow/settings/settings-requests';
import { PROJECT_SETTINGS_UNSAVED, SETTINGS_UNSAVED } from '@velmora/core/workflow/settings/settings-words';
import type {
  OwnSettingsDraft,
  ProjectSettingsEdits,
} from '@velmora/core/workflow/settings/workflow-settings';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { saveProjectWorkflowSettings } from './project-settings-query';

interface FormPart<Edits> {
  /** The values that were changed since the last save. */
  edits: Edits;
  error: string;
  saving: boolean;
  change<Key extends keyof Edits>(key: Key, value: Edits[Key]): void;
  dismissError(): void;
}

export interface OwnSettingsForm extends FormPart<OwnSettingsDraft> {
  /** Returns the saved workflow, or null if the save failed. */
  save(): Promise<WorkflowRecord | null>;
}

export interface ProjectSettingsForm extends FormPart<ProjectSettingsEdits> {
  /** Returns whether the settings were saved. */
  save(): Promise<boolean>;
}

export interface WorkflowSettingsForm {
  own: StoreApi<OwnSettingsForm>;
  project: StoreApi<ProjectSettingsForm>;
}

export interface WorkflowSettingsFormParts {
  http: HttpClient;
  queryClient: QueryClient;
  workflow: WorkflowRecord;
}

/**
 * The two forms of 「工作流設定」, which are saved separately. Created each time the dialog is opened.
 */
export function createWorkflowSettingsForm({
  http,
  queryClient,
  workflow: { id, project },
}: WorkflowSettingsFormParts): WorkflowSettingsForm {
  const own = createStore<OwnSettingsForm>((set, get) => ({
    ...emptyPart(set, get),
    async save() {
      const { edits: sent } = get();
      set({ error: '', saving: true });
      try {
        const record = await saveWorkflowSettings(http, id, sent);
        set({ saving: false, edits: editsSince(sent, get().edits) });
        return record;
      } catch (error) {
        set({ saving: false, error: serverMessage(error, SETTINGS_UNSAVED) });
        return null;
      }
    },
  }));

  const ofProject = createStore<ProjectSettingsForm>((set, get) => ({
    ...emptyPart(set, get),
    async save() {
      const { edits: sent } = get();
      const projectId = project?.id ?? '';
      set({ error: '', saving: true });
      try {
        await saveProjectWorkflowSettings(queryClient, http, projectId, sent);
        set({ saving: false, edits: editsSince(sent, get().edits) });
        return true;
      } catch (error) {
        set({ saving: false, error: failedWords(error, PROJECT_SETTINGS_UNSAVED) });
        return false;
      }
    },
  }));
  return { own, project: ofProject };
}

const emptyPart = <Edits extends object>(
  set: (change: { edits: Edits } | { error: string }) => void,
  get: () => { edits: Edits },
): FormPart<Edits> => ({
  edits: {} as Edits,
  error: '',
  saving: false,
  change: (key, value) => set({ edits: { ...get().edits, [key]: value } }),
  dismissError: () => set({ error: '' }),
});

/** The edits that were made during the save. */
const editsSince = <Edits extends object>(sent: Edits, now: Edits): Edits =>
  Object.fromEntries(
    Object.entries(now).filter(([key, value]) => value !== sent[key as keyof Edits]),
  ) as Edits;
