import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { workflowEndpoints } from '../workflow-endpoints';
import type { WorkflowRecord } from '../workflow-record';
import { projectSettingsEndpoints, type ProjectWorkflowSettings } from './project-settings-endpoints';
import { settingsBody, type OwnSettingsDraft } from './workflow-settings';

export async function saveWorkflowSettings(
  http: HttpClient,
  workflowId: string,
  draft: OwnSettingsDraft,
): Promise<WorkflowRecord> {
  const given = { params: { id: workflowId }, body: settingsBody(draft) };
  return (await call(http, workflowEndpoints.saveSettings, given)).data;
}

export async function readProjectSettings(http: HttpClient, id: string): Promise<ProjectWorkflowSettings> {
  return (await call(http, projectSettingsEndpoints.read, { params: { id } })).data;
}

export async function saveProjectSettings(
  http: HttpClient,
  id: string,
  { error_workflow_choices: _choices, ...body }: ProjectWorkflowSettings,
): Promise<ProjectWorkflowSettings> {
  return (await call(http, projectSettingsEndpoints.save, { params: { id }, body })).data;
}

export type RunUsage = Awaited<ReturnType<typeof readRunUsage>>;

/** The number of runs in the project in the current hour. */
export async function readRunUsage(http: HttpClient, id: string) {
  return (await call(http, projectSettingsEndpoints.runUsage, { params: { id } })).data;
}
