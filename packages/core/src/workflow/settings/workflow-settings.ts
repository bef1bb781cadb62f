import type { PickerOption } from '../../form/picker-option';
import { hasSameJson } from '../../json/has-same-json';
import { isFilledText } from '../../text/is-filled-text';
import type { OwnWorkflowSettings, WorkflowRecord } from '../workflow-record';
import { HIGHEST_PROJECT_LIMITS, type ProjectWorkflowSettings } from './project-settings-endpoints';
import { UNUSABLE_WORKFLOW } from './settings-words';

/** The settings in the form. A cleared field may be null or an empty text. */
export type OwnSettingsDraft = { [Key in keyof OwnWorkflowSettings]?: OwnWorkflowSettings[Key] | null };

/** The settings to save. A setting that is left out is removed. */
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

/** The longest time of a run that the project allows, in seconds. */
export const projectRunLimit = ({ project_run_limit: limit }: Pick<WorkflowRecord, 'project_run_limit'>) =>
  limit ?? HIGHEST_PROJECT_LIMITS.run_timeout_seconds;

export const showsProjectSettings = ({
  project,
  may_manage_settings: mayManage,
}: Pick<WorkflowRecord, 'project' | 'may_manage_settings'>): boolean => mayManage && project !== null;

/** Only the settings that were changed in the form. */
export type ProjectSettingsEdits = Partial<ProjectWorkflowSettings>;

export const projectDraftOf = (
  read: ProjectWorkflowSettings,
  edits: ProjectSettingsEdits,
): ProjectWorkflowSettings => ({ ...read, ...edits });

export const projectSettingsChanged = (read: ProjectWorkflowSettings, edits: ProjectSettingsEdits): boolean =>
  !hasSameJson(projectDraftOf(read, edits), read);

/**
 * The options for the workflow that is started after a failure. The saved one is always included, even if it was
 * deleted or can no longer be used, because the person could not remove it otherwise.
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
