/*
 * Reads and saves the settings of a workflow or a project through the given HTTP client. Both
 * saves hand `call` a function instead of a finished body; it reads the stored settings, lays the
 * edits over them and returns the whole set. The edits therefore need to hold just the changed
 * fields.
 */
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { workflowEndpoints } from '../workflow-endpoints';
import type { WorkflowRecord } from '../workflow-record';
import { readWorkflow } from '../workflow-requests';
import { projectSettingsEndpoints, type ProjectWorkflowSettings } from './project-settings-endpoints';
import {
  projectDraftOf,
  settingsBody,
  type OwnSettingsDraft,
  type ProjectSettingsEdits,
} from './workflow-settings';

// The site replaces all settings. So before each try, the edits are applied to those that it has by then.

export async function saveWorkflowSettings(
  http: HttpClient,
  id: string,
  edits: OwnSettingsDraft,
): Promise<WorkflowRecord> {
  // A null or empty text in the edits covers the stored value, and `settingsBody` then leaves the
  // key out. A key missing from the edits keeps its stored value.
  const body = async () => settingsBody({ ...(await readWorkflow(http, id)).settings, ...edits });
  return (await call(http, workflowEndpoints.saveSettings, { params: { id }, body })).data;
}

export async function readProjectSettings(http: HttpClient, id: string): Promise<ProjectWorkflowSettings> {
  return (await call(http, projectSettingsEndpoints.read, { params: { id } })).data;
}

export async function saveProjectSettings(
  http: HttpClient,
  id: string,
  edits: ProjectSettingsEdits,
): Promise<ProjectWorkflowSettings> {
  const body = async () => {
    // The choices arrive with the read settings but are not sent back, so they are taken out here.
    const { error_workflow_choices: _choices, ...all } = projectDraftOf(
      await readProjectSettings(http, id),
      edits,
    );
    return all;
  };
  return (await call(http, projectSettingsEndpoints.save, { params: { id }, body })).data;
}

export type RunUsage = Awaited<ReturnType<typeof readRunUsage>>;

/** The number of runs in the project in the current hour. */
export async function readRunUsage(http: HttpClient, id: string) {
  return (await call(http, projectSettingsEndpoints.runUsage, { params: { id } })).data;
}
