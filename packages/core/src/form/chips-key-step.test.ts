/*
 * Checks which chip a key selects or removes, and whether its default action is prevented, with
 * the caret at the start of the text and inside it.
 */
import { expect, test } from 'vitest';
import { chipsKeyStep } from './chips-key-step';

/** `key, selected chip → selected chip, removed chip`. "!" means that the default action of the key is prevented. */
test.each([
  ['Backspace', null, '2 - !'],
  ['Backspace', 2, '1 2 !'],
  ['Backspace', 0, '0 0 !'],
  ['Delete', null, '- -'],
  ['Delete', 1, '1 1 !'],
  ['ArrowLeft', null, '2 - !'],
  ['ArrowLeft', 0, '0 - !'],
  ['ArrowRight', null, '- -'],
  ['ArrowRight', 0, '1 - !'],
  ['ArrowRight', 2, '- - !'],
  ['Home', null, '2 - !'],
  ['Home', 2, '0 - !'],
  ['End', 0, '2 - !'],
  ['ArrowUp', null, '- -'],
  ['ArrowDown', 1, '1 - !'],
  ['Enter', 1, '- -'],
  ['a', 1, '- -'],
])('the key %s with chip %s of three selected', (key, selected, outcome) => {
  // The selected index counts after the removal: without chip 1 of three, index 1 is the chip that
  // followed it, but without chip 2, the last one is 1.
  const step = chipsKeyStep({ key, caretAtStart: true, selected, count: 3 });
  expect(`${step.selected ?? '-'} ${step.remove ?? '-'}${step.preventDefault ? ' !' : ''}`).toBe(outcome);
});

test('removing the only chip leaves none selected', () => {
  expect(chipsKeyStep({ key: 'Backspace', caretAtStart: true, selected: 0, count: 1 })).toEqual({
    selected: null,
    remove: 0,
    preventDefault: true,
  });
});

test('arrow keys move the caret while it is inside the typed text, and if there are no chips', () => {
  for (const key of ['Backspace', 'Delete', 'ArrowLeft', 'ArrowRight', 'Home', 'End']) {
    // The selection stays as it was passed in. Enter and letters are not in this list, because
    // they clear it while there are chips.
    const left = { selected: 1, remove: null, preventDefault: false };
    expect(chipsKeyStep({ key, caretAtStart: false, selected: 1, count: 3 })).toEqual(left);
    expect(chipsKeyStep({ key, caretAtStart: true, selected: 1, count: 0 })).toEqual(left);
  }
});
