/*
 * Checks how a picked thinking level is matched to a list of levels, and what the thinking menu
 * shows for different models and picks.
 */
import { expect, test } from 'vitest';
import { AUTO, exactPick } from './menu-pick';
import { nearestThinkingLevel, thinkingMenuOf } from './thinking-levels';

const level = (value: string) => ({ value, label: value.toUpperCase(), description: '' });
const offer = {
  thinkingLevels: ['low', 'high'].map(level),
  allThinkingLevels: ['low', 'medium', 'high'].map(level),
};
/**
 * Label and lab stay empty because only the model's level words matter to the menu.
 */
const modelWith = (...thinkingLevels: string[]) => ({ value: 'model', label: '', lab: '', thinkingLevels });

// The order runs low, medium, high, so medium is one step from both and the lower one wins,
// wherever it stands in the list. Words outside the known order are passed over while a known one
// is left.
test.each([
  ['medium', ['high', 'low'], 'low'],
  ['max', ['low', 'high', 'odd'], 'high'],
  ['odd', ['high', 'low'], 'high'],
  ['low', ['odd', 'odder'], 'odd'],
  ['low', [], 'low'],
])('the level nearest to %s among %j is %s', (picked, levels, nearest) => {
  expect(nearestThinkingLevel(picked, levels)).toBe(nearest);
});

test.each([
  [
    'a level that the model lacks',
    modelWith('low', 'high'),
    exactPick('medium'),
    true,
    ['自動', 'LOW', 'HIGH'],
    'low',
  ],
  ['自動 in a task', modelWith('medium', 'odd'), AUTO, false, ['MEDIUM', 'odd'], 'medium'],
  ['a single level', modelWith('high'), AUTO, true, ['HIGH'], 'high'],
  ['no model', null, AUTO, true, ['自動', 'LOW', 'HIGH'], 'auto'],
])('the menu for %s', (_case, model, picked, offersAuto, labels, shownValue) => {
  // The offer knows no "odd", so that entry shows the bare word.
  const menu = thinkingMenuOf(model, offer, picked, { offersAuto });
  expect(menu.entries.map(({ label }) => label)).toEqual(labels);
  expect(menu).toMatchObject({
    shownValue,
    drawn: labels.length > 1,
    pickedValue: picked.auto ? 'auto' : picked.value,
  });
});
