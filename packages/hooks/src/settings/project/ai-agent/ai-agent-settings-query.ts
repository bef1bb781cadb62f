/*
 * Reads the AI agent settings of one project into the query cache and saves the edited
 * instructions. Both directions use the same key, so the answer to a save replaces what the
 * settings query has read. A save compares the form with the settings it was opened with, sends
 * the difference, and writes the answer to the cache before it resolves.
 */
import { type QueryClient, queryOptions, useQuery, useQueryClient } from '@tanstack/react-query';
import { changedFields } from '@velmora/core/form/changed-fields';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  type AiAgentProjectSettings,
  readAiAgentProjectSettings,
  updateAiAgentProjectSettings,
} from '@velmora/core/settings/project/ai-agent/ai-agent-settings';
import type { ProjectInstructionsForm } from '@velmora/core/settings/project/ai-agent/project-instructions';
import { useState } from 'react';
import { replaceCached } from '../../../http/change-cached';
import { useHttpClient } from '../../../http/http-client-context';
import { rereadIfMissing } from '../reread-if-missing';

export const aiAgentProjectSettingsKey = (projectId: string) =>
  ['settings', 'project-ai-agent', projectId] as const;

export const aiAgentProjectSettingsQuery = (http: Pick<HttpClient, 'json'>, projectId: string) =>
  queryOptions({
    queryKey: aiAgentProjectSettingsKey(projectId),
    queryFn: () => readAiAgentProjectSettings(http, projectId),
  });

export const useAiAgentProjectSettings = (projectId: string) =>
  useQuery(aiAgentProjectSettingsQuery(useHttpClient(), projectId));

/**
 * The text is sent exactly as it was typed, and only if it was changed, because another window may have saved a new
 * one.
 */
export function aiAgentProjectSettingsSave(
  http: Pick<HttpClient, 'json'>,
  cache: QueryClient,
  projectId: string,
) {
  return async ({ text, enabled, opened }: ProjectInstructionsForm): Promise<AiAgentProjectSettings> => {
    // Both sides start from `opened`, so only the two instruction fields can differ. If only the
    // switch was moved, the text counts as unchanged and is not sent.
    const change = changedFields(
      { ...opened, project_instructions: text, project_instructions_enabled: enabled },
      opened,
    );
    const saved = await rereadIfMissing(
      cache,
      projectId,
      updateAiAgentProjectSettings(http, projectId, change),
    );
    // Not reached if the update was refused. Awaited, so a caller that continues after the save
    // finds the new settings in the cache.
    await replaceCached(cache, aiAgentProjectSettingsQuery(http, projectId).queryKey, saved);
    return saved;
  };
}

export function useAiAgentProjectSettingsSave(projectId: string) {
  const http = useHttpClient();
  const cache = useQueryClient();
  // The initializer runs on the first render only, so the save keeps one identity and also the
  // first `projectId`. Another project needs a newly mounted component.
  return useState(() => aiAgentProjectSettingsSave(http, cache, projectId))[0];
}
