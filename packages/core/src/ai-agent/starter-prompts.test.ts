/*
 * Checks how saved starter prompts fill the boxes of the form, what is saved from them, and which
 * agents offer them.
 */
import { expect, test } from 'vitest';
import { starterPromptBoxesOf, starterPromptsOf, starterPromptsToSave } from './starter-prompts';

test('the form always has four boxes, and only the filled ones are saved', () => {
  expect(starterPromptBoxesOf(['1', '2', '3', '4', '5'])).toEqual(['1', '2', '3', '4']);
  expect(starterPromptBoxesOf(undefined)).toEqual(['', '', '', '']);
  // Prompts are trimmed, and boxes with only spaces are dropped, so four boxes give two prompts
  // here.
  expect(starterPromptsToSave([' 早安 ', '', '  ', '晚安'])).toEqual(['早安', '晚安']);
});

test('the prompts of every Agent but the Default Agent are offered', () => {
  const agent = { id: 'a', name: '寫手', starterPrompts: ['早安'] };
  expect(starterPromptsOf(agent)).toEqual(['早安']);
  expect([starterPromptsOf({ ...agent, isDefault: true }), starterPromptsOf(null)]).toEqual([[], []]);
});
