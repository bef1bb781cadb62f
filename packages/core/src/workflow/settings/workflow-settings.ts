import type { PickerOption } from '../../form/picker-option';
import { hasSameJson } from '../../json/has-same-json';
import { isFilledText } from '../../text/is-filled-text';
import type { OwnWorkflowSettings, WorkflowRecord } from '../workflow-record';
import { HIGHEST_PROJECT_LIMITS, type ProjectWorkflowSettings } from './project-settings-endpoints';
import { UNUSABLE_WORKFLOW } from './settings-words';

/** The settings of a workflow as they stand in the form. An emptied box may hold null or an empty text. */
export type OwnSettingsDraft = { [Key in keyof OwnWorkflowSettings]?: OwnWorkflowSettings[Key] | null };

/** What the save sends: a key that is left out takes its setting away. */
export function settingsBody(draft: OwnSettingsDraft): OwnWorkflowSettings {
  const { timezone, error_workflow_id: errorWorkflow, run_timeout_seconds: seconds } = draft;
  return {
    ...(isFilledText(timezone) && { timezone }),
    ...(isFilledText(errorWorkflow) && { error_workflow_id: errorWorkflow }),
    ...(typeof seconds === 'number' && { run_timeout_seconds: seconds }),
  };
}

export const ownSettingsChanged = (draft: OwnSettingsDraft, opened: OwnSettingsDraft): boolean =>
  !hasSameJson(settingsBody(draft), settingsBody(opened));

/** The longest run, in seconds, that the project allows. */
export const projectRunLimit = ({ project_run_limit: limit }: Pick<WorkflowRecord, 'project_run_limit'>) =>
  limit ?? HIGHEST_PROJECT_LIMITS.run_timeout_seconds;

export const showsProjectSettings = ({
  project,
  may_manage_settings: mayManage,
}: Pick<WorkflowRecord, 'project' | 'may_manage_settings'>): boolean => mayManage && project !== null;

/** Only what was changed since the settings were read. */
export type ProjectSettingsEdits = Partial<ProjectWorkflowSettings>;

export const projectDraftOf = (
  read: ProjectWorkflowSettings,
  edits: ProjectSettingsEdits,
): ProjectWorkflowSettings => ({ ...read, ...edits });

export const projectSettingsChanged = (read: ProjectWorkflowSettings, edits: ProjectSettingsEdits): boolean =>
  !hasSameJson(projectDraftOf(read, edits), read);

/**
 * What a picker of an error workflow offers. The one that was saved may have been deleted since, or no longer be open to
 * this workflow. It has to be seen, since nobody could clear it otherwise.
 */
export const errorWorkflowOptions = (
  choices: readonly PickerOption[],
  picked: string | null | undefined,
): PickerOption[] =>
  !isFilledText(picked) || choices.some(({ value }) => value === picked)
    ? [...choices]
    : [...choices, { value: picked, label: UNUSABLE_WORKFLOW }];

export const projectErrorChoices = (
  {
    error_workflow_choices: choices,
    default_error_workflow_id: picked,
  }: Pick<ProjectWorkflowSettings, 'error_workflow_choices' | 'default_error_workflow_id'>,
  openId: string,
): PickerOption[] =>
  errorWorkflowOptions(
    choices.map(({ value, label }) => ({
      value,
      label: value === openId ? `${label}（這個工作流）` : label,
    })),
    picked,
  );
