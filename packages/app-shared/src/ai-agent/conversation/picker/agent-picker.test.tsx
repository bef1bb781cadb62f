/*
 * Draws the picker with an empty agent list, once for each value of `coding`, and expects the
 * empty note to contain that case's switch label, written out here as literal text with its
 * brackets.
 */
import { drawChatPart } from '@velmora/test-kit/conversation/draw-chat-part';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AgentPicker } from './agent-picker';

test.each([
  [false, '「允許對話」'],
  [true, '「允許作為 Coding Agent」'],
])(
  'if no agent can be picked, the note names the switch that makes one available (coding: %s)',
  async (coding, name) => {
    const parts = { agents: [], selectedAgent: null, coding, onPick() {}, onPickStarterPrompt() {} };
    await drawChatPart(<AgentPicker {...parts} />);
    await expect.element(page.getByTestId('agent-selector-empty')).toHaveTextContent(name);
  },
);
