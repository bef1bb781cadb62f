import { useQuery } from '@tanstack/react-query';
import { readAgentSkills, type AgentSkill } from '@velmora/core/ai-agent/settings/skills/skill-requests';
import { useHttpClient } from '../../../http/http-client-context';
import { templateListCacheWriters } from '../list-cache';

const SKILL_LIST_KEY = ['ai-agent', 'skills'] as const;

export function useAgentSkills({ enabled }: { enabled: boolean }) {
  const http = useHttpClient();
  return useQuery({ queryKey: SKILL_LIST_KEY, queryFn: () => readAgentSkills(http), staleTime: Infinity, enabled });
}

export const {
  put: putSavedSkill,
  putRating: putSkillTemplateRating,
  drop: dropSkill,
  markStale: markAgentSkillsStale,
  reload: reloadAgentSkills,
} = templateListCacheWriters<AgentSkill>(SKILL_LIST_KEY, (one, other) => one.key.localeCompare(other.key));
