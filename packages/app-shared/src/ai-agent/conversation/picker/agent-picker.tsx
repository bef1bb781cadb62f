/*
 * Draws the start of a conversation: the picked agent's name and description, a grid of agent
 * cards, and the starter prompts. The picked agent is derived from `agents` and `selectedAgent` on
 * each render, and the prompts are derived from that agent, so the component keeps no state of its
 * own. A press on a card or a prompt only calls back to the parent, which has to pass a new
 * `selectedAgent` before another card is checked.
 */
import { pickedAgentOf, pickerCardsOf } from '@velmora/core/ai-agent/send-box/agent-pick';
import {
  CODING_SWITCH_LABEL,
  CONVERSATION_SWITCH_LABEL,
} from '@velmora/core/ai-agent/settings/agents/agent-words';
import { STARTER_PROMPTS_GROUP_LABEL, starterPromptsOf } from '@velmora/core/ai-agent/starter-prompts';
import { loadedRead, noneWords } from '@velmora/core/async/read';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import { cn } from '@velmora/core/look/cn';
import { ReadLine } from '@velmora/ui/status/read-line';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { CHAT_COLUMN_CLASS } from '../../../conversation/chat-column';
import { AgentCard } from './agent-card';
import { AiMark } from './ai-mark';

/**
 * The switch label is filled in from the shared constants, so the note follows a renamed switch.
 * With `coding` false it ends in the conversation label, which the test expects to read 「允許對話」.
 */
const noAgentWords = (coding: boolean) =>
  noneWords(
    `還沒有可以對話的 AI Agent。請到「設定」建立一個，並開啟「${coding ? CODING_SWITCH_LABEL : CONVERSATION_SWITCH_LABEL}」。`,
  );

export interface AgentPickerProps {
  agents: readonly OfferedAgent[];
  /**
   * Null if nothing is picked. No card is checked then, because each card compares its own id with
   * this one.
   */
  selectedAgent: string | null;
  /** True for a conversation of 程式開發, which offers other agents. */
  coding: boolean;
  /** Also called if the picked card is pressed again. */
  onPick(agentId: string): void;
  onPickStarterPrompt(words: string): void;
}

/** What a new conversation shows before its first message. */
export function AgentPicker({
  agents,
  selectedAgent,
  coding,
  onPick,
  onPickStarterPrompt,
}: AgentPickerProps) {
  // Without a picked agent the heading is left out. The cards and the empty note do not depend on
  // it.
  const picked = pickedAgentOf(agents, selectedAgent);
  // Without cards the whole group is left out, so that no empty labelled group remains. The empty
  // note is decided by `agents` and not by this list.
  const cards = pickerCardsOf(agents);
  // Follows the picked agent, so another pick may change, add or remove the prompts. They stand
  // below the cards, so the grid does not move.
  const prompts = starterPromptsOf(picked);

  return (
    <TooltipBox>
      {/* Nothing is centred vertically, because the cards would then move under the pointer when the prompts appear. */}
      <div className={cn(CHAT_COLUMN_CLASS, '@container flex flex-col gap-6 pt-[max(1.5rem,8vh)] pb-6')}>
        {picked && (
          <div className="flex flex-col items-center gap-1 text-center">
            <AiMark large />
            <h3 className="mt-2 line-clamp-2 text-xl font-semibold wrap-anywhere">{picked.name}</h3>
            <p className="min-h-5 max-w-xl text-muted">{picked.description}</p>
          </div>
        )}
        {/* The agents are loaded with the chat, which does not open without them. */}
        <ReadLine
          read={loadedRead(agents)}
          none={noAgentWords(coding)}
          data-test="agent-selector-empty"
          centered
        />
        {cards.length > 0 && (
          <div
            role="group"
            aria-label="選擇 AI Agent"
            className="grid grid-cols-1 gap-2 @md:grid-cols-2 @2xl:grid-cols-3"
          >
            {cards.map((agent) => (
              <AgentCard
                key={agent.id}
                agent={agent}
                checked={agent.id === selectedAgent}
                onPress={() => onPick(agent.id)}
              />
            ))}
          </div>
        )}
        {prompts.length > 0 && <StarterPromptButtons prompts={prompts} onPick={onPickStarterPrompt} />}
      </div>
    </TooltipBox>
  );
}

interface StarterPromptButtonsProps {
  prompts: readonly string[];
  onPick(words: string): void;
}

/**
 * The index is the key, so two equal prompts do not clash. The buttons keep no state, so React may
 * reuse one for other words. `onPick` gets the full text even if the button shows it cut off.
 */
function StarterPromptButtons({ prompts, onPick }: StarterPromptButtonsProps) {
  return (
    <div role="group" aria-label={STARTER_PROMPTS_GROUP_LABEL} className="flex flex-col gap-2">
      {prompts.map((words, index) => (
        <button
          key={index}
          type="button"
          data-test="starter-prompt"
          onClick={() => onPick(words)}
          className="cursor-pointer truncate rounded-md border border-edge px-3 py-1.5 text-left transition-colors hover:border-primary"
        >
          {words}
        </button>
      ))}
    </div>
  );
}
