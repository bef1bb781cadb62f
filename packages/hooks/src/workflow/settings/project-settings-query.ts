import { queryOptions, type QueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  readProjectSettings,
  readRunUsage,
  saveProjectSettings,
} from '@velmora/core/workflow/settings/settings-requests';
import {
  showsProjectSettings,
  type ProjectSettingsEdits,
} from '@velmora/core/workflow/settings/workflow-settings';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { replaceCached } from '../../http/change-cached';

const settingsKey = (projectId: string) => ['workflow', 'project-settings', projectId] as const;
const usageKey = (projectId: string) => ['workflow', 'run-usage', projectId] as const;

/** The settings for all workflows of the project. Not read if the person may not change them. */
export const projectWorkflowSettingsQuery = (http: HttpClient, workflow: WorkflowRecord) =>
  queryOptions({
    queryKey: settingsKey(workflow.project?.id ?? ''),
    queryFn: () => readProjectSettings(http, workflow.project!.id),
    enabled: showsProjectSettings(workflow),
  });

export async function saveProjectWorkflowSettings(
  queryClient: QueryClient,
  http: HttpClient,
  projectId: string,
  edits: ProjectSettingsEdits,
): Promise<void> {
  const saved = await saveProjectSettings(http, projectId, edits);
  await replaceCached(queryClient, settingsKey(projectId), saved);
  // The usage is read again too, because it contains the hourly limit, which may just have been changed.
  void queryClient.invalidateQueries({ queryKey: usageKey(projectId) });
}

export const runUsageQuery = (http: HttpClient, projectId: string, enabled: boolean) =>
  queryOptions({
    queryKey: usageKey(projectId),
    queryFn: () => readRunUsage(http, projectId),
    enabled,
  });
