/*
 * Checks the pure functions behind the field editor: drafts and their comparison with the saved
 * field, type changes, option lists and the order of the cards. Drafts start from a parsed saved
 * field or from the blank defaults, and each edit returns a new value or, in several helpers, null
 * when it is refused or changes nothing. The last test also feeds the state of a real drag list
 * into the card marks.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createDragList } from '../../drag/drag-list';
import { customTableFieldShape } from '../field/custom-table-field';
import {
  cardDragMarks,
  contentPlace,
  layoutCards,
  movedCard,
  withNewField,
  withoutField,
} from './card-order';
import { blankFieldDraft, draftFromField, isDraftChanged, restoredSettings } from './field-draft';
import { isDraftIncomplete, retypedDraft, settingsKindsOf } from './field-type-changes';
import { withOptionAdded, withOptionMoved, withOptionRenamed } from './option-list';

const savedField = (settings: object) => v.parse(customTableFieldShape, { id: 1, name: '欄位', ...settings });

const CHOICES = [
  { id: 'a', name: 'A' },
  { id: 'b', name: 'B' },
];

test('a draft counts as changed only if a setting differs', () => {
  // The unknown key later must survive parsing and drafting, because a save sends the other values
  // of the field back.
  const saved = savedField({ type: 'select', options: CHOICES, option_colors: { a: 'pink' }, later: 1 });
  const draft = draftFromField(saved);
  expect(draft).toMatchObject({ id: 1, later: 1 });
  expect(draft).not.toHaveProperty('broken');
  expect(isDraftChanged(draft, saved)).toBe(false);
  // Options are compared position by position, so the same options in another order count as a
  // change.
  expect(isDraftChanged({ ...draft, options: CHOICES.toReversed() }, saved)).toBe(true);
  expect(isDraftChanged({ ...draft, option_colors: { a: 'blue' } }, saved)).toBe(true);

  const plain = savedField({ type: 'string', relation_pair_field_id: null });
  // An empty list or record counts the same as null, so it is not a change.
  expect(isDraftChanged({ ...draftFromField(plain), options: [], option_colors: {} }, plain)).toBe(false);

  draft.options![0]!.name = 'X';
  expect(saved.options![0]!.name).toBe('A');
  // Restoring undoes the rename above, while id and later come from the draft because they are not
  // settings.
  expect({ ...draft, ...restoredSettings(saved) }).toEqual(draftFromField(saved));
});

test('a type that is changed back has its saved settings again, except that a 選項 field has no options', () => {
  const rollup = savedField({
    type: 'rollup',
    rollup_relation_field_id: 7,
    rollup_read_field: 'title',
    rollup_calculation: 'count_all',
  });
  const back = (saved: typeof rollup) =>
    retypedDraft(retypedDraft(draftFromField(saved), 'string', saved), saved.type as 'rollup', saved);
  expect(isDraftChanged(back(rollup), rollup)).toBe(false);
  expect(back(savedField({ type: 'select', options: CHOICES })).options).toEqual([]);

  const fresh = retypedDraft(blankFieldDraft(0), 'rollup', null);
  expect(isDraftIncomplete(fresh, null)).toBe(true);
  expect(['select', 'rollup', 'newer'].map(settingsKindsOf)).toEqual([
    ['multiple', 'options'],
    ['rollup'],
    [],
  ]);

  // A broken field that is left as it was does not count as incomplete, even with a blank formula.
  // Changing that formula from a space to an empty text does.
  const broken = savedField({ type: 'formula', formula: ' ', broken: 'formula_field_gone' });
  expect(isDraftIncomplete(draftFromField(broken), broken)).toBe(false);
  expect(isDraftIncomplete({ ...draftFromField(broken), formula: '' }, broken)).toBe(true);
});

test('two options cannot have the same name', () => {
  const list = { options: CHOICES, option_colors: null };
  expect(withOptionRenamed(list, CHOICES[0]!, ' B ')).toBeNull();
  expect(withOptionRenamed(list, CHOICES[0]!, '  ')).toBeNull();
  // Names are compared with their case, so b is allowed beside B, and the option keeps its id.
  expect(withOptionRenamed(list, CHOICES[0]!, 'b')!.options).toEqual([{ id: 'a', name: 'b' }, CHOICES[1]]);
  expect(withOptionAdded(list, 'A ')).toBeNull();
  expect(withOptionAdded(list, 'C')!.options).toHaveLength(3);
  expect(withOptionMoved(list, 0, 2)!.options).toEqual(CHOICES.toReversed());
});

test('內容 keeps its position when fields are added or removed', () => {
  const shown = (card: ReturnType<typeof movedCard>) =>
    card && [card.order.join(''), card.fieldsAboveContent];
  const fields = ['A', 'B', 'C'];
  expect(layoutCards(fields, 1).map(({ key }) => key)).toEqual([
    'builtin-title',
    'A',
    'builtin-content',
    'B',
    'C',
  ]);
  expect([contentPlace(3, 7), contentPlace(3, -2)]).toEqual([3, 0]);

  // Positions count all cards: 標題 is 0, A is 1, 內容 is 2, B is 3 and C is 4. The target is the gap
  // above a card, so moving 2 to 3 changes nothing, and moving 4 to 0 lands at 1, below 標題.
  const moves: [from: number, to: number, result: unknown][] = [
    [2, 4, ['ABC', 2]],
    [4, 1, ['CAB', 2]],
    [4, 0, ['CAB', 2]],
    [0, 3, null],
    [2, 2, null],
    [2, 3, null],
  ];
  for (const [from, to, result] of moves) expect(shown(movedCard(fields, 1, from, to))).toEqual(result);
  expect(shown(withNewField(fields, 1, 'N'))).toEqual(['NABC', 2]);
  // Removing A, above 內容, lowers the number from 1 to 0; removing B, below it, leaves 1.
  expect([0, 1, 3].map((at) => shown(withoutField(fields, 1, at)))).toEqual([['BC', 0], ['AC', 1], null]);

  const list = createDragList();
  list.start(3);
  // The target 0 is raised to 1, so the mark appears above the first field and not above 標題.
  list.over(0, false);
  const marked = [0, 1, 3].map((at) => cardDragMarks(list.getState(), at, 5));
  expect(marked.map(({ markedAbove, dragging }) => [markedAbove, dragging])).toEqual([
    [false, false],
    [true, false],
    [false, true],
  ]);
});
