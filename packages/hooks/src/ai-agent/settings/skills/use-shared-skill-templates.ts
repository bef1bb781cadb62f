/*
 * Reads the shared skill templates for the dialog. The hook and any code that needs the query
 * without rendering use the same options, and so the same cache entry.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { readSharedSkillTemplates } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import { TEMPLATE_CARDS_ROOT } from '@velmora/core/template/template-cards';
import { useHttpClient } from '../../../http/http-client-context';

/** The templates in the dialog 新增技能. */
export const useSharedSkillTemplates = () => useQuery(sharedSkillTemplatesQuery(useHttpClient()));

/**
 * The key begins with the root of the template cards, so invalidating that root reaches this list
 * too.
 */
export const sharedSkillTemplatesKey = () => [...TEMPLATE_CARDS_ROOT, 'skill'] as const;

export function sharedSkillTemplatesQuery(http: HttpClient) {
  return queryOptions({
    queryKey: sharedSkillTemplatesKey(),
    async queryFn() {
      try {
        return await readSharedSkillTemplates(http);
      } catch (error) {
        logError('[use-shared-skill-templates] load failed:', error);
        // Without this, the query would not count as failed.
        throw error;
      }
    },
  });
}
