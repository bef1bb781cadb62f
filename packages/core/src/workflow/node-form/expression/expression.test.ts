/*
 * Checks how the text in a field's box and its stored value are turned into each other. The
 * leading "=" marks an expression, and the cases follow it as it is added, dropped, kept as typed
 * text or searched for in nested data. Further cases cover number input, hints and results,
 * dropped data and box heights. Everything is called directly with plain values, so no case
 * depends on another.
 */
import { describe, expect, it } from 'vitest';
import { drawsExpression } from '../preview-of';
import { dropInto, dropIntoCode } from './expression-drops';
import { expressionResult } from './expression-result';
import { tipFor } from './expression-tip';
import {
  asExpression,
  asPlain,
  bodyOf,
  holdsBraces,
  holdsExpression,
  isExpression,
  withoutTypedSign,
} from './expression-value';
import { boxHeightVars } from './field-box-height';
import { LongNumber } from '../../../json/long-number';
import { typedValueOf } from './fixed-value';

/**
 * Wraps the value in a loop, so that building 50,000 levels does not itself fill the call stack.
 */
const nestedIn = (depth: number, value: unknown): unknown => {
  let nested = value;
  for (let level = 0; level < depth; level += 1) nested = [nested];
  return nested;
};

describe('expressions and fixed values', () => {
  it('converts a fixed value to an expression and back without losing typed text', () => {
    expect(['=', '=a', '', ' =a', 5, null].map(isExpression)).toEqual([
      true,
      true,
      false,
      false,
      false,
      false,
    ]);
    // "==a" already is an expression and stays unchanged. Null has an empty text, so only the sign
    // remains.
    expect(['==a', 5, null, '{{ $json.a }}'].map(asExpression)).toEqual(['==a', '=5', '=', '={{ $json.a }}']);
    expect(['==a', '=a', true, { a: 1 }].map(bodyOf)).toEqual(['=a', 'a', 'true', '{"a":1}']);
    expect(asPlain(asExpression('甲 {{ $json.a }}'))).toBe('甲 {{ $json.a }}');
  });

  it('finds an expression at any level', () => {
    expect(holdsExpression({ rows: [{ value: '=1' }] })).toBe(true);
    expect(holdsExpression(['a', ' =1', 3])).toBe(false);
    // The search keeps its own list of values still to visit instead of calling itself, so depth
    // cannot exhaust the stack. For the text of such a value, a message is expected instead of an
    // exception.
    expect(holdsExpression(nestedIn(50_000, '=1'))).toBe(true);
    expect(bodyOf(nestedIn(50_000, 'a'))).toBe('（層數太多，無法顯示）');
  });

  // The closing braces must come after the first opening pair without a backslash. With an escaped
  // pair first, the later "{{ b }}" still counts.
  it.each([
    ['甲 {{ a }} 乙', true],
    ['{{ a\n }}', true],
    [String.raw`\{{ a }}`, false],
    [String.raw`\{{ a }} {{ b }}`, true],
    ['{{ a', false],
    ['}} {{', false],
  ])('whether %j contains braces: %s', (text, holds) => expect(holdsBraces(text)).toBe(holds));

  it('keeps an "=" that was typed into a text that does not allow expressions', () => {
    const drawn = (kind: string, allowsExpression: boolean) =>
      drawsExpression({ kind, allowsExpression }, '=a');
    expect(['text', 'textarea', 'password'].map((kind) => drawn(kind, false))).toEqual([false, false, false]);
    // A number has no typed text to keep, so "=a" is drawn as an expression even where the field
    // does not allow one.
    expect([drawn('text', true), drawn('number', false)]).toEqual([true, true]);
  });

  // Null means an emptied box, while undefined means that the text is no usable number and the
  // saved value stays. Full-width characters are normalised before parsing, and numbers with too
  // many digits for a JavaScript number become a LongNumber.
  it.each<[string, number | LongNumber | null | undefined]>([
    [' 12 ', 12],
    [' ', null],
    ['1e5', 100_000],
    ['.5', 0.5],
    ['5.50', 5.5],
    ['－１２．５', -12.5],
    ['+04000123412341234567', new LongNumber('4000123412341234567')],
    ['-.1234567890123456789', new LongNumber('-0.1234567890123456789')],
    ...['1.', '-', '1e', '0x10', 'abc', '1e400'].map((text) => [text, undefined] as [string, undefined]),
  ])('the value of a number input with %j is %s', (text, value) => {
    expect(typedValueOf('number', text)).toEqual(value);
    expect(typedValueOf('text', text)).toBe(text);
  });

  it('chooses the hint under an expression, and shows its error or its result', () => {
    // Without input, only the saved state decides. With input, only the text does, and " \n"
    // counts as empty.
    expect([
      tipFor(false, true, 'a'),
      tipFor(false, false, 'a'),
      tipFor(true, true, ' \n'),
      tipFor(true, false, 'a'),
    ]).toEqual(['saveFirst', 'runFirst', 'drag', 'javascript']);
    // An error wins even if there is a value. An empty error text counts as none.
    expect(expressionResult(1, '壞了', false)).toMatchObject({ kind: 'error', text: '壞了' });
    expect(expressionResult(undefined, '', true).text).toBe('計算中…');
    expect(expressionResult(null, null, false)).toEqual({ kind: 'value', text: 'null', note: '（沒有值）' });
    expect(expressionResult('', '', false).note).toBe('（空字串）');
    expect(expressionResult({ a: 1 }, '', false).text).toBe('{\n  "a": 1\n}');
  });

  // "==SUM(A1)" is exactly one sign put before the old text, so one "=" is dropped. "=SUM(A1:B1)"
  // keeps its sign, because the text already began with it.
  it.each([
    ['=SUM(A1)', '=SUM(A1:B1)', '=SUM(A1:B1)'],
    ['=SUM(A1)', '==SUM(A1)', '=SUM(A1)'],
    ['', '=', ''],
    ['甲', '={{ $json.a }}', '{{ $json.a }}'],
    ['', '==SUM(A1)', '=SUM(A1)'],
    ['甲', '甲=', '甲='],
  ])('after a change from %j to %j, the text of the expression is %j', (before, text, body) =>
    expect(withoutTypedSign(before, text)).toBe(body),
  );

  it('inserts data at a position or at the end', () => {
    expect(dropInto('甲乙', '{{ $json.a }}', 1)).toBe('=甲{{ $json.a }}乙');
    expect(dropInto('=SUM(A1)', '{{ $json.a }}', null)).toBe('==SUM(A1){{ $json.a }}');
    // Position 7 lies after an open "{{", so the piece loses its braces. In the next case,
    // position 7 comes just after a closing "}}", so it keeps them.
    expect(dropInto('{{ 2 *  }}元', '{{ $json.a }}', 7)).toBe('={{ 2 * $json.a }}元');
    expect(dropInto('{{ 2 }}{{ 3 }}', '{{ $json.a }}', 7)).toBe('={{ 2 }}{{ $json.a }}{{ 3 }}');
    expect(dropIntoCode('return ;', '{{ $json.a }}', 7)).toBe('return $json.a;');
    expect(dropIntoCode('a', '{{ $json.a }}', null)).toBe('a\n$json.a');
  });

  it('a field for several lines opens with its declared height', () => {
    const heights = [undefined, 4, 12].map((rows) => Object.values(boxHeightVars(rows)));
    // Four lines need 4 × 1.25 = 5rem, below the shared cap of 10rem. Twelve need 15rem, which
    // raises the cap too, so the minimum never exceeds the maximum.
    expect(heights).toEqual([
      ['1.25rem', '10rem'],
      ['5rem', '10rem'],
      ['15rem', '15rem'],
    ]);
  });
});
