/*
 * Turns picks into text under string keys of the device's memory and back. It keeps no copy, so
 * each getter reads the memory anew.
 */
import { AUTO, type MenuPick, pickFromValue, pickValueOf } from '@velmora/core/ai-agent/send-box/menu-pick';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { rememberText } from '@velmora/core/platform/remember-text';

const THINKING_LEVEL_KEY = 'ai:thinkingLevel';

/** The picks that the device remembers: an Agent for each app, a model for each Agent, and one Thinking Level. */
export function rememberedPicks(memory: LocalMemory, app: string) {
  const agentKey = `ai:agent:${app}`;
  // Leaves out the app, so apps that share the memory also share an Agent's model.
  const modelKey = (agentId: string) => `ai:model:${agentId}`;
  const readPick = (key: string) => {
    const value = memory.read(key);
    // Missing and empty text both count as no pick and are not parsed.
    return value ? pickFromValue(value) : null;
  };

  return {
    // Needs `||`, because `keepAgent` stores null as an empty string, which must be read as null
    // again.
    agent: () => memory.read(agentKey) || null,
    model: (agentId: string | null) => (agentId === null ? null : readPick(modelKey(agentId))),
    thinkingLevel: () => readPick(THINKING_LEVEL_KEY) ?? AUTO,
    keepAgent: (agentId: string | null) => rememberText(memory, agentKey, agentId ?? ''),
    keepModel: (agentId: string, model: MenuPick) =>
      rememberText(memory, modelKey(agentId), pickValueOf(model)),
    keepThinkingLevel: (level: MenuPick) => rememberText(memory, THINKING_LEVEL_KEY, pickValueOf(level)),
  };
}
