/*
 * Checks that rows with names and values survive the way from the saved value to the form and
 * back. Reading gives each row an id and the pair it came from, and saving uses that pair to
 * return untouched entries as they were. The previous saved value is passed along when saving,
 * because it decides between an object, a list and a list in a wrapper. Results of expressions are
 * matched to the rows in the last two tests.
 */
import { nodeField } from '@velmora/test-kit/workflow/node-fields';
import { describe, expect, it } from 'vitest';
import type { NodeField } from '../node-type';
import { showsRowTypes } from './key-value-fields';
import {
  keyValuePreview,
  keyValueRow,
  keyValueRowIds,
  keyValueRows,
  keyValueRowsAfter,
  keyValueValue,
  withKeyValueRowType,
  workedOutPairs,
  type KeyValueRow,
} from './key-value-rows';

const plain = nodeField({ key: 'headers', kind: 'keyValue', wrapperKeys: ['parameters', 'entries'] });
/**
 * A "file" row keeps its value under "inputKey", while a "text" row uses the usual "value".
 */
const typed = nodeField({
  ...plain,
  fields: [],
  rowTypes: {
    key: 'parameterType',
    label: '類型',
    default: 'text',
    options: [
      { value: 'text', label: '文字' },
      { value: 'file', label: '檔案', valueLabel: '輸入檔案鍵', valueKey: 'inputKey' },
    ],
    showWhen: { contentType: 'form' },
  },
});

const read = (held: unknown, field: NodeField) => keyValueRows(held, keyValueRowIds(), field);
const pairs = (rows: KeyValueRow[]) => rows.map(({ name, value }) => [name, value]);

describe('rows with names and values', () => {
  // Entries that are not proper rows are read too: a text in a list is named by its index, and a
  // list counts as an empty row. The computed `__proto__` key makes an ordinary property, which
  // must not get lost on saving.
  it.each<[string, NodeField, unknown, unknown[][]]>([
    [
      'a map',
      plain,
      { auth: 'a', ['__proto__']: 'b' },
      [
        ['auth', 'a'],
        ['__proto__', 'b'],
      ],
    ],
    [
      'a list',
      plain,
      [{ name: 'a', value: 1, on: true }, 'text', []],
      [
        ['a', 1],
        ['1', 'text'],
        ['', undefined],
      ],
    ],
    ['a list in a map', plain, { entries: [{ name: 'a', value: 1 }], x: 1 }, [['a', 1]]],
    ['typed rows', typed, [{ parameterType: 'file', name: 'a', inputKey: 'data' }], [['a', 'data']]],
    ['an unknown type', typed, [{ parameterType: 'new', name: 'a', value: 'b' }], [['a', 'b']]],
    ['nothing', plain, null, []],
  ])('saves %s in the same form', (_, field, held, expected) => {
    const rows = read(held, field);
    expect(pairs(rows)).toEqual(expected);
    // Nothing was edited, so each entry is written back from the pair it was read from, with extra
    // keys such as "on".
    expect(keyValueValue(rows, held, field)).toEqual(held);
  });

  it('saves an edit in the same form as before', () => {
    const edit = (held: unknown, field: NodeField, change: Partial<KeyValueRow>) => {
      const [first, ...others] = read(held, field);
      return keyValueValue([{ ...first!, ...change }, ...others], held, field);
    };
    // The name is trimmed on saving, and the renamed pair keeps its position.
    expect(edit({ a: 1, b: 2 }, plain, { name: ' c ' })).toEqual({ c: 1, b: 2 });
    expect(edit({ entries: [{ name: 'a', value: 1, on: true }], x: 1 }, plain, { value: 2 })).toEqual({
      entries: [{ name: 'a', value: 2, on: true }],
      x: 1,
    });
    // Only the edited text becomes an object, named by its index. The other stays a plain text.
    expect(edit(['a', 'b'], plain, { value: 'c' })).toEqual([{ name: '0', value: 'c' }, 'b']);
  });

  it('saves a row only if it has a name, and null if there are no rows', () => {
    const added = keyValueRow(plain, 9);
    const rows = [...read({ a: 1 }, plain), added];
    expect(keyValueValue(rows, { a: 1 }, plain)).toEqual({ a: 1 });
    // Without a named row the result is null, not an empty object.
    expect(keyValueValue([added], { a: 1 }, plain)).toBeNull();
    // The keys of the boxes contain the row id, so two rows of one field never share a key.
    expect(new Set(read({ a: 1, b: 2 }, plain).map(({ valueField }) => valueField.key)).size).toBe(2);
  });

  it('keeps the shown rows until the value is changed elsewhere', () => {
    const rows = [...read({ a: 1 }, plain), keyValueRow(plain, 9)];
    const typing = rows.map((row) => (row.id === 9 ? { ...row, name: 'b' } : row));
    const saved = keyValueValue(typing, { a: 1 }, plain);
    const nextId = keyValueRowIds();
    // The rows save to exactly the new value, so the same array is returned and typing is not
    // interrupted.
    expect(keyValueRowsAfter(typing, { a: 1 }, saved, nextId, plain)).toBe(typing);
    // Here the rows would still save "b", which the new value lacks, so they are read again and
    // "b" disappears.
    expect(pairs([...keyValueRowsAfter(typing, saved, { a: 1 }, nextId, plain)])).toEqual([['a', 1]]);
  });

  it('converts an object to a list if a type must be saved', () => {
    const held = { a: 1, b: 2 };
    const [first, second] = read(held, typed);
    const file = withKeyValueRowType(typed, second!, 'file');
    expect(file.valueField.label).toBe('輸入檔案鍵');
    // An object cannot store a type, so one "file" row turns all pairs into a list under the first
    // wrapper key. The first row has the default type, which is left out.
    expect(keyValueValue([first!, file], held, typed)).toEqual({
      parameters: [
        { name: 'a', value: 1 },
        { parameterType: 'file', name: 'b', inputKey: 2 },
      ],
    });
    expect([showsRowTypes(typed, { contentType: 'form' }), showsRowTypes(typed, {})]).toEqual([true, false]);
  });

  it('finds the result of a row by its name', () => {
    const held = [
      { name: 'a', value: '=1' },
      { name: 'a', value: '=2' },
      { name: 'b', value: 'x' },
    ];
    const answer = [
      { name: 'a', value: 1 },
      { name: 'a', value: 2 },
      { name: 'b', value: 'x' },
    ];
    // Two rows share the name "a", so the key of the saved entry, here its index, picks between
    // them. The third value is fixed and shows no result.
    expect(read(held, plain).map((row) => keyValuePreview(answer, plain, row))).toEqual([1, 2, undefined]);
  });

  it('keeps a result that is itself an object or a list', () => {
    const held = { plain: '={{ $json.book }}', list: '={{ $json.list }}', row: { name: 'c', value: '=1' } };
    // This result looks like a row itself. Read as one, it would give 3 instead of the whole
    // object.
    const book = { name: '海邊的書店', value: 3 };
    const results = { plain: book, list: [1], row: { name: 'c', value: book } };
    // The saved entry decides: "plain" and "list" were saved as texts, so their results are taken
    // whole, while "row" was saved as a row and only its value is taken.
    expect(read(held, typed).map((row) => keyValuePreview(results, typed, row))).toEqual([book, [1], book]);
    expect(workedOutPairs(held, results, typed).map(({ name, value }) => [name, value])).toEqual([
      ['plain', book],
      ['list', [1]],
      ['c', book],
    ]);
  });
});
