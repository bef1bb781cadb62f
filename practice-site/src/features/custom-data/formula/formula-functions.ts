/*
 * Defines what the operators and functions of formulas accept, return and calculate. In each entry
 * `gives` looks only at types and may answer with an error message, so `work` relies on the
 * combinations that it let through. Values travel as lists of items: a single value is a list of
 * one, and an empty list means no value. Arguments arrive as functions, so `work` decides whether
 * and how often they are calculated. `formulaFunction` finds an entry by its name, and `misfitOf`
 * checks the type of one argument.
 */
import type { FormulaFunctionGroup } from '@velmora/core/custom-table/formula/formula-endpoints';
import { fromTaipeiClock, toTaipeiClock } from '../taipei-clock';
import {
  KIND_NAMES,
  one,
  roundedNumber,
  typeName,
  type FormulaItem,
  type FormulaItems,
  type FormulaKind,
  type FormulaType,
} from './formula-type';

/** What a function can use while the value of a row is calculated. */
export interface FormulaRun {
  /**
   * The `now` function returns this moment as it is, so several calls in one run agree with each
   * other.
   */
  now: string;
  wordsOf(item: FormulaItem, type: FormulaType): string;
  /** Joins texts. If the result would be too long, the calculation stops, and the value stays empty. */
  join(parts: string[], between?: string): string;
}

/**
 * Calculates an argument when the function needs it. For an `each` argument, pass the item that `current` stands for.
 */
export type Argument = (current?: FormulaItem) => FormulaItems;

export interface FormulaParameter {
  /**
   * One value of this kind; `any` value or list; a `list`; or an expression that is calculated for `each` item of the
   * first argument.
   */
  takes: FormulaKind | 'any' | 'list' | 'each';
  /** The kind of the items, for `any`, `list` or `each`. */
  of?: FormulaKind;
  /** The only texts that the function accepts here. */
  among?: readonly string[];
  isOptional?: boolean;
  /** Whether the argument may be repeated. */
  isRest?: boolean;
}

export interface FormulaFunction {
  parameters: FormulaParameter[];
  /**
   * The kind of the result, or a function that returns its type, or an error message if the arguments do not fit
   * together.
   */
  gives: FormulaKind | ((types: FormulaType[]) => FormulaType | string);
  /**
   * `types` has the types of the arguments in the same order as `args`. Items do not carry their
   * kind, so text output and list handling depend on it.
   */
  work(args: Argument[], run: FormulaRun, types: FormulaType[]): FormulaItems;
}

/**
 * The additional texts are for the editor. The result in `example` is fixed text and is not
 * calculated, so it has to be changed by hand together with the function.
 */
interface Described extends FormulaFunction {
  summary: string;
  signature: string;
  example: [formula: string, result: string];
}

/**
 * Lists and single numbers end up in one flat list, and an empty argument adds nothing. The cast
 * relies on parameters that admit only numbers.
 */
const numbersIn = (args: Argument[]): number[] => args.flatMap((arg) => arg() as number[]);
const single = (value: FormulaItem | undefined): FormulaItems => (value === undefined ? [] : [value]);
/**
 * Turns a result that is no ordinary number into an empty value: 1 / 0 gives Infinity, and so no
 * item.
 */
const finite = (number: number): FormulaItems => (Number.isFinite(number) ? [roundedNumber(number)] : []);

/** The result is empty if one side has no value. */
const ofTwoNumbers = (work: (left: number, right: number) => number): FormulaFunction => ({
  parameters: [{ takes: 'number' }, { takes: 'number' }],
  gives: 'number',
  work([left, right]) {
    const [[a], [b]] = [left!() as number[], right!() as number[]];
    return a === undefined || b === undefined ? [] : finite(work(a, b));
  },
});

/**
 * Kind and list form both have to match, so a number cannot be compared with a list of numbers.
 */
const ofSameType = ([left, right]: FormulaType[]): FormulaType | string =>
  left!.kind === right!.kind && left!.isList === right!.isList
    ? one('boolean')
    : `「${typeName(left!)}」和「${typeName(right!)}」不能比較。`;

const equality = (isEqual: boolean): FormulaFunction => ({
  parameters: [{ takes: 'any' }, { takes: 'any' }],
  gives: ofSameType,
  // Items are compared in order, so [1, 2] and [2, 1] differ. Two empty values are equal.
  work([left, right]) {
    const [a, b] = [left!(), right!()];
    return [(a.length === b.length && a.every((item, at) => item === b[at])) === isEqual];
  },
});

const comparison = (holds: (left: FormulaItem, right: FormulaItem) => boolean): FormulaFunction => ({
  parameters: [{ takes: 'any' }, { takes: 'any' }],
  // Looks first for a type that has no order, such as a list or a boolean, so that the message
  // names it. Only then do both sides have to match.
  gives(types) {
    const fault = types.find(({ kind, isList }) => isList || !['number', 'date', 'text'].includes(kind));
    return fault ? `「${typeName(fault)}」不能比大小。` : ofSameType(types);
  },
  // With an empty side the answer is false for each of these operators, so `a < b` being false
  // does not mean that `a >= b` is true. Dates are compared as the strings that they are stored
  // in.
  work([left, right]) {
    const [[a], [b]] = [left!(), right!()];
    return [a !== undefined && b !== undefined && holds(a, b)];
  },
});

/**
 * An empty value counts as not true, so `!` turns it into true.
 */
const isTrue = (arg: Argument): boolean => arg()[0] === true;
const BOTH_BOOLEAN: FormulaParameter[] = [{ takes: 'boolean' }, { takes: 'boolean' }];

export const OPERATORS: Record<string, FormulaFunction & { summary: string }> = {
  '+': {
    summary: '相加，或把文字接起來',
    parameters: [{ takes: 'any' }, { takes: 'any' }],
    // Two single numbers are added. Otherwise one single text is enough to make the result a text,
    // and the other side may then be of any kind, even a list.
    gives(types) {
      if (types.every(({ kind, isList }) => kind === 'number' && !isList)) return one('number');
      if (types.some(({ kind, isList }) => kind === 'text' && !isList)) return one('text');
      return `「${typeName(types[0]!)}」和「${typeName(types[1]!)}」不能相加。`;
    },
    work(args, run, types) {
      // The list form needs no second look here, because `gives` refuses number lists unless a
      // text is on the other side.
      if (types.every(({ kind }) => kind === 'number'))
        return ofTwoNumbers((left, right) => left + right).work(args, run, types);
      const [left, right] = args.map((arg, at) => wordsOfAll(arg(), types[at]!, run));
      return [run.join([left!, right!])];
    },
  },
  '-': {
    summary: '相減',
    parameters: [{ takes: 'number' }, { takes: 'number', isOptional: true }],
    gives: 'number',
    // The number of arguments tells subtraction from a minus sign. An empty value stays empty
    // under the sign, since `map` has no item to work on.
    work: (args, run, types) =>
      args[1]
        ? ofTwoNumbers((left, right) => left - right).work(args, run, types)
        : (args[0]!() as number[]).map((number) => -number),
  },
  '*': { summary: '相乘', ...ofTwoNumbers((left, right) => left * right) },
  '/': { summary: '相除', ...ofTwoNumbers((left, right) => left / right) },
  '%': { summary: '除後的餘數', ...ofTwoNumbers((left, right) => left % right) },
  '^': { summary: '次方', ...ofTwoNumbers((left, right) => left ** right) },
  '==': { summary: '相等', ...equality(true) },
  '!=': { summary: '不相等', ...equality(false) },
  '>': { summary: '大於', ...comparison((left, right) => left > right) },
  '>=': { summary: '大於或等於', ...comparison((left, right) => left >= right) },
  '<': { summary: '小於', ...comparison((left, right) => left < right) },
  '<=': { summary: '小於或等於', ...comparison((left, right) => left <= right) },
  '&&': {
    summary: '兩邊都成立',
    parameters: BOTH_BOOLEAN,
    gives: 'boolean',
    // The right side is not calculated if the left one is not true.
    work: ([left, right]) => [isTrue(left!) && isTrue(right!)],
  },
  '||': {
    summary: '至少一邊成立',
    parameters: BOTH_BOOLEAN,
    gives: 'boolean',
    work: ([left, right]) => [isTrue(left!) || isTrue(right!)],
  },
  '!': {
    summary: '不成立',
    parameters: [{ takes: 'boolean' }],
    gives: 'boolean',
    work: ([arg]) => [!isTrue(arg!)],
  },
};

const wordsOfAll = (items: FormulaItems, type: FormulaType, run: FormulaRun): string =>
  run.join(
    items.map((item) => run.wordsOf(item, type)),
    '、',
  );

type DateUnit = 'minutes' | 'hours' | 'days' | 'weeks' | 'months' | 'years';
const MINUTE_MS = 60_000;
/**
 * These units have a fixed length. Months and years do not, so they are counted on the calendar
 * through `UNIT_MONTHS`, and a unit belongs in only one of the two tables.
 */
const UNIT_MS: Partial<Record<string, number>> = {
  minutes: MINUTE_MS,
  hours: 60 * MINUTE_MS,
  days: 1440 * MINUTE_MS,
  weeks: 7 * 1440 * MINUTE_MS,
} satisfies Partial<Record<DateUnit, number>>;
const UNIT_MONTHS: Partial<Record<string, number>> = {
  months: 1,
  years: 12,
} satisfies Partial<Record<DateUnit, number>>;

/** Returns the same day some months later, or the last day of that month if the month is too short. */
function monthsLater(clock: Date, months: number): Date {
  // `month` may be below 0 or above 11 here. `Date.UTC` and `setUTCFullYear` both carry the rest
  // over into the year.
  const [year, month] = [clock.getUTCFullYear(), clock.getUTCMonth() + months];
  // Day 0 of the following month is the last day of the wanted one.
  const lastDay = new Date(Date.UTC(year, month + 1, 0)).getUTCDate();
  const moved = new Date(clock);
  // Sets year, month and day in one call, because 31 January with only its month changed would
  // roll over into March. One month after 31 January 2026 the day is min(31, 28), so 28 February.
  // The time of day stays.
  moved.setUTCFullYear(year, month, Math.min(clock.getUTCDate(), lastDay));
  return moved;
}

function dateAdd(iso: string, count: number, unit: string): FormulaItems {
  // Calculates on the Taipei clock, because the date there can already be the next day while it is
  // still the previous one in UTC.
  const clock = toTaipeiClock(iso);
  const months = UNIT_MONTHS[unit];
  // Part of a month is dropped, so 1.9 months move the date by one. The fixed units keep
  // fractions: 1.5 days are 36 hours.
  const moved = months
    ? monthsLater(clock, Math.trunc(count) * months)
    : new Date(clock.getTime() + count * (UNIT_MS[unit] ?? Number.NaN));
  // Years of more than four digits have no common form.
  const isPlain = moved.getUTCFullYear() >= 1 && moved.getUTCFullYear() <= 9998;
  // A date that is out of range or comes from an unknown unit has NaN as its year, which fails
  // both comparisons and so gives an empty value too.
  return isPlain ? [fromTaipeiClock(moved)] : [];
}

/** Returns the number of whole units between the two dates. It is negative if `later` is the earlier one. */
function dateBetween(later: string, earlier: string, unit: string): FormulaItems {
  const [to, from] = [toTaipeiClock(later), toTaipeiClock(earlier)];
  const months = UNIT_MONTHS[unit];
  // Rounds toward zero: 36 hours are one day, and 36 hours the other way are -1.
  if (!months) return finite(Math.trunc((to.getTime() - from.getTime()) / (UNIT_MS[unit] ?? Number.NaN)));
  // Always counts forward from the earlier date and puts the sign back at the end, so swapping the
  // arguments changes only the sign.
  const [start, end, sign] = from <= to ? [from, to, 1] : [to, from, -1];
  // Counts calendar months without looking at the day. From 15 January to 14 March this gives 2,
  // but two months after the start is 15 March, which is past the end, so the next step lowers it
  // to 1.
  let whole = (end.getUTCFullYear() - start.getUTCFullYear()) * 12 + end.getUTCMonth() - start.getUTCMonth();
  if (monthsLater(start, whole) > end) whole -= 1;
  // For years, 23 months give 1. The `|| 0` turns the -0 that a negative sign makes out of zero
  // into a plain 0.
  return [Math.trunc(whole / months) * sign || 0];
}

/**
 * Without a list check in `any`, this takes single numbers and lists of numbers side by side.
 */
const NUMBERS: FormulaParameter = { takes: 'any', of: 'number', isRest: true };
const UNIT: FormulaParameter = {
  takes: 'text',
  among: [...Object.keys(UNIT_MS), ...Object.keys(UNIT_MONTHS)],
};
const itemOf = ([list]: FormulaType[]): FormulaType => ({ ...list!, isList: false });

const GROUPS: { key: string; label: string; functions: Record<string, Described> }[] = [
  {
    key: 'logic',
    label: '條件',
    functions: {
      if: {
        summary: '條件成立時給第一個值，否則給第二個。',
        signature: 'if(條件, 成立, 不成立)',
        example: ['if(3 > 2, "多", "少")', '多'],
        parameters: [{ takes: 'boolean' }, { takes: 'any' }, { takes: 'any' }],
        // Both branches need the same type, because the type of the formula has to be known before
        // the condition is calculated.
        gives: ([, then, otherwise]) =>
          then!.kind === otherwise!.kind && then!.isList === otherwise!.isList
            ? then!
            : `兩個結果要是同一種值，這裡是「${typeName(then!)}」和「${typeName(otherwise!)}」。`,
        // Only the chosen branch is calculated.
        work: ([condition, then, otherwise]) => (isTrue(condition!) ? then!() : otherwise!()),
      },
      empty: {
        summary: '這個值是不是空的。',
        signature: 'empty(值)',
        example: ['empty("")', '是'],
        parameters: [{ takes: 'any' }],
        gives: 'boolean',
        // True for no items at all, and also if each item is an empty text. The number 0 and the
        // boolean false are not empty.
        work: ([value]) => [value!().every((item) => item === '')],
      },
    },
  },
  {
    key: 'number',
    label: '數字',
    functions: {
      round: {
        summary: '四捨五入到整數，或到指定的小數位數。',
        signature: 'round(數字, 小數位數)',
        example: ['round(3.14159, 2)', '3.14'],
        parameters: [{ takes: 'number' }, { takes: 'number', isOptional: true }],
        gives: 'number',
        work([value, places]) {
          const [number] = value!() as number[];
          // Missing or empty places count as 0, and others are cut to whole numbers from -12 to
          // 12. Negative places round before the decimal point: for 1234 and -2 the factor is
          // 0.01, so 12.34 becomes 12 and the result 1200.
          const factor = 10 ** Math.min(Math.max(Math.trunc(Number(places?.()[0] ?? 0)), -12), 12);
          if (number === undefined) return [];
          // Rounds without the sign, because `Math.round` takes -2.5 to -2. This way a half moves
          // away from zero, and -2.5 becomes -3.
          const scaled = roundedNumber(Math.abs(number) * factor);
          return finite((Math.sign(number) * Math.round(scaled)) / factor);
        },
      },
      min: {
        summary: '最小的數字。也可以給一個列表。',
        signature: 'min(數字, 數字, …)',
        example: ['min(8, 3, 5)', '3'],
        parameters: [NUMBERS],
        gives: 'number',
        // The start value undefined is never smaller than a number, so the first number replaces
        // it. Without any number it remains, and the result is empty.
        work: (args) =>
          single(numbersIn(args).reduce<number | undefined>((a, b) => (a! < b ? a : b), undefined)),
      },
      max: {
        summary: '最大的數字。也可以給一個列表。',
        signature: 'max(數字, 數字, …)',
        example: ['max(8, 3, 5)', '8'],
        parameters: [NUMBERS],
        gives: 'number',
        work: (args) =>
          single(numbersIn(args).reduce<number | undefined>((a, b) => (a! > b ? a : b), undefined)),
      },
      sum: {
        summary: '把數字加起來。也可以給一個列表。',
        signature: 'sum(數字, 數字, …)',
        example: ['sum(1, 2, 3)', '6'],
        parameters: [NUMBERS],
        gives: 'number',
        // Starts from 0, so empty values are skipped, while `+` returns nothing as soon as one
        // side is empty.
        work: (args) => finite(numbersIn(args).reduce((total, each) => total + each, 0)),
      },
    },
  },
  {
    key: 'text',
    label: '文字',
    functions: {
      text: {
        summary: '把任何值寫成文字。',
        signature: 'text(值)',
        example: ['text(12)', '12'],
        parameters: [{ takes: 'any' }],
        gives: 'text',
        work: ([value], run, types) => [wordsOfAll(value!(), types[0]!, run)],
      },
      length: {
        summary: '文字有幾個字，或列表有幾項。',
        signature: 'length(文字或列表)',
        example: ['length("海洋")', '2'],
        parameters: [{ takes: 'any' }],
        gives: ([type]) =>
          type!.isList || type!.kind === 'text' ? one('number') : '這裡要有一段文字，或一個列表。',
        work: ([value], _, [type]) => {
          const items = value!();
          // Spreading the text counts whole code points, so a character outside the basic plane
          // counts as one and not as two.
          return [type!.isList ? items.length : [...String(items[0] ?? '')].length];
        },
      },
      contains: {
        summary: '文字裡有沒有這幾個字，或列表裡有沒有這一項。',
        signature: 'contains(文字或列表, 值)',
        example: ['contains("海洋", "海")', '是'],
        parameters: [{ takes: 'any' }, { takes: 'any' }],
        // A list can only be searched for a single item of its own kind, and a text only for a
        // text.
        gives: ([where, what]) =>
          !what!.isList && where!.kind === what!.kind && (where!.isList || where!.kind === 'text')
            ? one('boolean')
            : `「${typeName(where!)}」裡找不了「${typeName(what!)}」。`,
        work([where, what], _, [type]) {
          const [items, [wanted]] = [where!(), what!()];
          if (wanted === undefined) return [false];
          // A list needs an item that is equal as a whole, while a text may hold the words
          // anywhere. So "海" is found in the text "海洋", but not in a list whose only item is "海洋".
          return [type!.isList ? items.includes(wanted) : String(items[0] ?? '').includes(String(wanted))];
        },
      },
      replace: {
        summary: '把文字裡的每一處換成另一段文字。',
        signature: 'replace(文字, 找什麼, 換成什麼)',
        example: ['replace("二月二日", "二", "三")', '三月三日'],
        parameters: [{ takes: 'text' }, { takes: 'text' }, { takes: 'text' }],
        gives: 'text',
        work(args, run) {
          const [text = '', wanted = '', next = ''] = args.map((arg) => String(arg()[0] ?? ''));
          // Splitting by an empty text would cut between the characters and put `next` into each
          // gap, so the text is returned unchanged. Joining through `run` keeps the limit on
          // length, which a short text with many matches could exceed.
          return [wanted === '' ? text : run.join(text.split(wanted), next)];
        },
      },
    },
  },
  {
    key: 'date',
    label: '日期',
    functions: {
      now: {
        summary: '現在的時間。',
        signature: 'now()',
        example: ['now()', '2026-07-15 10:00'],
        parameters: [],
        gives: 'date',
        work: (_, { now }) => [now],
      },
      dateAdd: {
        summary: '往後推一段時間。單位是 minutes、hours、days、weeks、months 或 years。',
        signature: 'dateAdd(日期, 數字, "days")',
        example: ['dateAdd(prop("上架日"), 7, "days")', '2026-07-22'],
        parameters: [{ takes: 'date' }, { takes: 'number' }, UNIT],
        gives: 'date',
        work([date, count, unit]) {
          const [[from], [number]] = [date!(), count!()];
          return from === undefined || number === undefined
            ? []
            : dateAdd(String(from), Number(number), String(unit!()[0]));
        },
      },
      dateBetween: {
        summary: '從第二個日期到第一個日期有多久，只算完整的單位。',
        signature: 'dateBetween(日期, 日期, "days")',
        example: ['dateBetween(now(), prop("上架日"), "days")', '12'],
        parameters: [{ takes: 'date' }, { takes: 'date' }, UNIT],
        gives: 'number',
        work([later, earlier, unit]) {
          const [[to], [from]] = [later!(), earlier!()];
          return to === undefined || from === undefined
            ? []
            : dateBetween(String(to), String(from), String(unit!()[0]));
        },
      },
    },
  },
  {
    key: 'list',
    label: '列表',
    functions: {
      map: {
        summary: '為列表的每一項算出一個值。current 是那一項。',
        signature: 'map(列表, 算什麼)',
        example: ['map([1, 2, 3], current * 2)', '2、4、6'],
        parameters: [{ takes: 'list' }, { takes: 'each' }],
        // The result is a list of whatever kind the expression has, not of the kind of the first
        // argument.
        gives: ([, each]) => ({ ...each!, isList: true }),
        // An item whose expression is empty disappears, so the result can be shorter than the
        // list. If the expression gives a list, its items are added one by one.
        work: ([list, each]) => list!().flatMap((item) => [...each!(item)]),
      },
      filter: {
        summary: '只留下條件成立的項目。current 是那一項。',
        signature: 'filter(列表, 條件)',
        example: ['filter([1, 2, 3], current > 1)', '2、3'],
        parameters: [{ takes: 'list' }, { takes: 'each', of: 'boolean' }],
        gives: ([list]) => list!,
        // An empty condition drops the item, just like a false one.
        work: ([list, each]) => list!().filter((item) => each!(item)[0] === true),
      },
      first: {
        summary: '列表的第一項。',
        signature: 'first(列表)',
        example: ['first([4, 5, 6])', '4'],
        parameters: [{ takes: 'list' }],
        gives: itemOf,
        // An empty list gives an empty value, whereas reading item 0 would put undefined into the
        // result.
        work: ([list]) => list!().slice(0, 1),
      },
      join: {
        summary: '把列表接成一段文字，中間放指定的字。',
        signature: 'join(列表, 中間的字)',
        example: ['join(["海", "山"], "與")', '海與山'],
        parameters: [{ takes: 'list' }, { takes: 'text' }],
        gives: 'text',
        work([list, between], run, types) {
          const words = list!().map((item) => run.wordsOf(item, types[0]!));
          return [run.join(words, String(between!()[0] ?? ''))];
        },
      },
    },
  },
];

/**
 * Puts all groups into one map, so a name has to be unique across groups. A later one would
 * replace an earlier one without notice.
 */
const FUNCTIONS = new Map(GROUPS.flatMap(({ functions }) => Object.entries<FormulaFunction>(functions)));

/**
 * The check for an own property keeps names such as "constructor" from finding what each object
 * inherits.
 */
export const formulaFunction = (name: string): FormulaFunction | undefined =>
  FUNCTIONS.get(name) ?? (Object.hasOwn(OPERATORS, name) ? OPERATORS[name] : undefined);

/** The functions as the formula editor lists them. */
export const FUNCTION_GROUPS: FormulaFunctionGroup[] = GROUPS.map(({ key, label, functions }) => ({
  key,
  label,
  functions: Object.entries(functions).map(([name, { summary, signature, example }]) => ({
    name,
    summary,
    signature,
    example: example[0],
    example_result: example[1],
  })),
}));

/** Says why a value does not fit a parameter, or returns null. */
export function misfitOf({ takes, of }: FormulaParameter, type: FormulaType): string | null {
  // Without `of`, each kind fits. The messages below can therefore rely on `of` being set when
  // this is false.
  const isOfKind = !of || type.kind === of;
  if (takes === 'list') return type.isList && isOfKind ? null : '這裡要有一個列表。';
  if (takes === 'any' || takes === 'each') return isOfKind ? null : `這裡要有「${KIND_NAMES[of!]}」。`;
  return type.kind === takes && !type.isList
    ? null
    : `這裡要有「${KIND_NAMES[takes]}」，不是「${typeName(type)}」。`;
}
