import { skipToken, useQuery } from '@tanstack/react-query';
import { paletteSkillsEndpoint } from '@velmora/core/ai-agent/requests/palette-skills-endpoint';
import type { PaletteSkill } from '@velmora/core/ai-agent/send-box/skill-palette';
import { call } from '@velmora/core/http/endpoint';
import { useAiChat, useAiChatStores } from '../ai-chat-context';

const NO_SKILLS: readonly PaletteSkill[] = [];

/** The skills that are listed after typing "/". Empty without an Agent, offline, or if they cannot be read. */
export function useSkillPalette(agentId: string | null): readonly PaletteSkill[] {
  const { http } = useAiChatStores().parts;
  const online = useAiChat((state) => state.online);
  const { data } = useQuery({
    queryKey: ['ai-agent', 'palette-skills', agentId],
    queryFn: agentId && online ? () => call(http, paletteSkillsEndpoint, { params: { agentId } }) : skipToken,
  });
  return (online && data?.data) || NO_SKILLS;
}
