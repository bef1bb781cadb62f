/*
 * Keeps the list of agent skills in the query cache and exports the functions that change it. The
 * hook and the writers share one key, so a row put or dropped by a writer shows in all users of
 * the hook. The list does not go stale by age, so a change made elsewhere shows only after a new
 * read.
 */
import { useQuery, type QueryClient } from '@tanstack/react-query';
import { readAgentSkills, type AgentSkill } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { useHttpClient } from '../../../http/http-client-context';
import { templateListCacheWriters } from '../list-cache';

const SKILL_LIST_KEY = ['ai-agent', 'skills'] as const;

export function useAgentSkills({ enabled }: { enabled: boolean }) {
  const http = useHttpClient();
  return useQuery({
    queryKey: SKILL_LIST_KEY,
    queryFn: () => readAgentSkills(http),
    staleTime: Infinity,
    enabled,
  });
}

export const {
  put: putSavedSkill,
  putRating: putSkillTemplateRating,
  drop: dropSkill,
  markStale: markAgentSkillsStale,
  reload: reloadAgentSkills,
  lookAgain: lookAtSkillsAgain,
} = templateListCacheWriters<AgentSkill>(
  SKILL_LIST_KEY,
  (one, other) => one.key.localeCompare(other.key),
  readAgentSkills,
);

/**
 * The site cannot return a single skill, so this reads the list. Returns null if that fails, because the cached row is
 * old.
 */
export async function rereadSkill(client: QueryClient, id: string): Promise<AgentSkill | null> {
  const rows = await reloadAgentSkills(client);
  // The status of the query decides here, because the returned rows alone do not tell whether the
  // reload worked.
  if (client.getQueryState(SKILL_LIST_KEY)?.status !== 'success') return null;
  return rows.find((row) => row.id === id) ?? null;
}
