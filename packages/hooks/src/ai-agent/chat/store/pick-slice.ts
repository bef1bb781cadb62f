import {
  agentOf,
  agentOnEntry,
  defaultAgentIdOf,
  openConversationAgent,
} from '@velmora/core/ai-agent/send-box/agent-pick';
import {
  AUTO,
  exactPick,
  type MenuPick,
  pickFromValue,
  pickValueOf,
  samePick,
} from '@velmora/core/ai-agent/send-box/menu-pick';
import { pickedModelFor } from '@velmora/core/ai-agent/send-box/model-pick';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { rememberText } from '@velmora/core/platform/remember-text';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiSliceCreator } from './ai-chat-state';

export interface AiPickSlice {
  selectedAgent: string | null;
  selectedModel: MenuPick;
  selectedThinkingLevel: MenuPick;
  /**
   * The Agent of each draft, by its send box. While another conversation is open, `selectedAgent` is that of the
   * conversation.
   */
  draftAgents: Readonly<Record<string, string>>;
  /** Sets all three picks when the person enters the chat. */
  seedPicks(offeredAgents: readonly OfferedAgent[]): void;
  /** Selects an Agent, with the model that is remembered for it. */
  pickAgent(agentId: string | null): void;
  /** Like `pickAgent`, for a pick of the person, which the device remembers. */
  choosePickerAgent(agentId: string | null): void;
  pickModel(model: MenuPick): void;
  pickThinkingLevel(level: MenuPick): void;
  /** Shows the picks of a Task Conversation without remembering them. */
  showPicks(picks: { model?: MenuPick; thinkingLevel?: MenuPick }): void;
  restoreRememberedPicks(): void;
  /** Selects the Agent of the open conversation or draft. */
  followOpenConversation(): void;
  /** Stores the selected Agent for the draft on the screen. */
  keepDraftAgent(): void;
}

export function createAiPickSlice(parts: AiChatParts): AiSliceCreator<AiPickSlice> {
  const remembered = rememberedPicks(parts.localMemory, parts.app ?? 'ai-agent');
  const picksOf = (agentId: string | null, offer = parts.modelOffer()) => ({
    selectedAgent: agentId,
    selectedModel: pickedModelFor(offer, agentId, remembered.model(agentId)),
  });

  return (set, get) => ({
    draftAgents: {},
    selectedAgent: null,
    selectedModel: exactPick(''),
    selectedThinkingLevel: exactPick(''),

    seedPicks(offeredAgents) {
      const offer = { ...parts.modelOffer(), agents: offeredAgents };
      const { activeConversation, draftAgents, draftBox } = get();
      const agentId = agentOnEntry(offer, activeConversation, draftAgents[draftBox] ?? remembered.agent());
      set({ ...picksOf(agentId, offer), selectedThinkingLevel: remembered.thinkingLevel() });
    },

    pickAgent(agentId) {
      if (agentId !== get().selectedAgent) set(picksOf(agentId));
    },

    choosePickerAgent(agentId) {
      get().pickAgent(agentId);
      remembered.keepAgent(agentId);
    },

    pickModel(model) {
      const { selectedAgent, selectedModel } = get();
      if (samePick(model, selectedModel)) return;
      set({ selectedModel: model });
      if (selectedAgent !== null) remembered.keepModel(selectedAgent, model);
    },

    pickThinkingLevel(level) {
      if (samePick(level, get().selectedThinkingLevel)) return;
      set({ selectedThinkingLevel: level });
      remembered.keepThinkingLevel(level);
    },

    showPicks: ({ model = get().selectedModel, thinkingLevel = get().selectedThinkingLevel }) =>
      set({ selectedModel: model, selectedThinkingLevel: thinkingLevel }),

    restoreRememberedPicks: () =>
      set({ ...picksOf(get().selectedAgent), selectedThinkingLevel: remembered.thinkingLevel() }),

    followOpenConversation() {
      const { activeConversation: open, selectedAgent, draftAgents, draftBox } = get();
      const offer = parts.modelOffer();
      if (open) return get().pickAgent(openConversationAgent(offer, open));
      const agentId = draftAgents[draftBox] ?? selectedAgent;
      // A draft must not use an Agent that is no longer offered and only exists in an older conversation.
      const isOffered = agentId === null || agentOf(offer.agents, agentId);
      get().pickAgent(isOffered ? agentId : defaultAgentIdOf(offer.agents));
    },

    keepDraftAgent() {
      const { isDraft, draftAgents, draftBox, selectedAgent } = get();
      if (isDraft && selectedAgent !== null && draftAgents[draftBox] !== selectedAgent)
        set({ draftAgents: { ...draftAgents, [draftBox]: selectedAgent } });
    },
  });
}

const THINKING_LEVEL_KEY = 'ai:thinkingLevel';

/** The picks that the device remembers: an Agent for each app, a model for each Agent, and one Thinking Level. */
function rememberedPicks(memory: LocalMemory, app: string) {
  const agentKey = `ai:agent:${app}`;
  const modelKey = (agentId: string) => `ai:model:${agentId}`;
  const readPick = (key: string) => {
    const value = memory.read(key);
    return value ? pickFromValue(value) : null;
  };

  return {
    agent: () => memory.read(agentKey) || null,
    model: (agentId: string | null) => (agentId === null ? null : readPick(modelKey(agentId))),
    thinkingLevel: () => readPick(THINKING_LEVEL_KEY) ?? AUTO,
    keepAgent: (agentId: string | null) => rememberText(memory, agentKey, agentId ?? ''),
    keepModel: (agentId: string, model: MenuPick) =>
      rememberText(memory, modelKey(agentId), pickValueOf(model)),
    keepThinkingLevel: (level: MenuPick) => rememberText(memory, THINKING_LEVEL_KEY, pickValueOf(level)),
  };
}
