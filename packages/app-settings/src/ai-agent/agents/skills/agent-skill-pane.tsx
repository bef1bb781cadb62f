/*
 * Connects the skill picker to the draft of one agent. The ticked ids come from the draft store
 * and the choices from a query by agent id, and each new list goes back into the draft.
 */
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import { SKILL_CHOICES_LOAD_FAILED } from '@velmora/core/ai-agent/settings/agents/skill-picks';
import { readOf } from '@velmora/core/async/read';
import {
  useAgentDraft,
  type AgentDraftStore,
} from '@velmora/hooks/ai-agent/settings/agents/agent-draft-store';
import { useAgentSkillChoices } from '@velmora/hooks/ai-agent/settings/agents/use-agent-choices';
import { SkillPicker } from './skill-picker';

export interface AgentSkillPaneProps {
  agent: Pick<CustomAgent, 'id'>;
  readonly: boolean;
  store: AgentDraftStore;
}

/** The 技能 tab: the skills that a person can use with "/" in a conversation with this agent. */
export function AgentSkillPane({ agent, readonly, store }: AgentSkillPaneProps) {
  const ticked = useAgentDraft(store, (draft) => draft.skills);
  // Loading and failure are not handled here. The read goes to the picker as it is, which draws
  // those states itself.
  const choices = useAgentSkillChoices(agent.id);
  return (
    <SkillPicker
      ticked={ticked}
      choices={readOf(choices, () => SKILL_CHOICES_LOAD_FAILED)}
      readonly={readonly}
      onChange={(skills) => store.getState().edit({ skills })}
    />
  );
}
