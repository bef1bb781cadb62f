/*
 * Steers a run and reshapes its items: it branches, filters, merges, loops, waits, runs code and
 * sets fields. A runner returns one list for each output of its node, so the position of a list
 * decides which way the items go. `withOrigins` and `from` tie items to those they were made from.
 * `if` and `filter` share `comparison`, which works on texts, and number fields are read by the
 * same `writtenNumber` as its ordered comparisons. Only `loop` keeps state between passes, in
 * `memory`.
 */
import { exactNumber } from '@velmora/core/form/exact-number';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { ownValue } from '@velmora/core/value/own-value';
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { shownChoices } from '@velmora/core/workflow/node-form/choices/saved-choice';
import { fieldValuesIn } from '@velmora/core/workflow/node-form/field-places';
import { switchIsOn, wholeNumberIn } from '@velmora/core/workflow/node-form/field-values';
import { collectionRows } from '@velmora/core/workflow/node-form/rows/collection-rows';
import { workedOutPairs } from '@velmora/core/workflow/node-form/rows/key-value-rows';
import { CONDITIONS, SET_FIELDS } from '../../node-types/flow-types';
import { runFormOf } from '../../triggers/run-form';
import { itemOf, type EngineItem } from '../engine-items';
import { withOrigins, NodeFailure, type NodeRunner, type Values } from '../node-work';

const LONGEST_WAIT_SECONDS = 30 * 24 * 60 * 60;

/**
 * `left` holds the items not yet handed out, and `done` the results that have come back so far.
 */
interface LoopState {
  left: readonly EngineItem[];
  done: readonly EngineItem[];
}

/** The runners of nodes that steer the run or change its items. */
export const FLOW_RUNNERS = {
  async setFields({ items, parameters, workedOut }) {
    const values = await workedOut();
    return [
      items.map((item, at) => {
        // `workedOut` gives one set of values for each item, at the same position.
        const { fields, keepOthers } = values[at]!;
        const rows = workedOutPairs(parameters.fields, fields, SET_FIELDS).filter(({ name }) => name !== '');
        const kept =
          switchIsOn(keepOthers, true) && isPlainRecord(item.json) ? Object.entries(item.json) : [];
        const written = rows.map(({ name, value, type }) => [name, asType(value, type)] as const);
        // Written fields come after the kept ones and win: `{ a: 1, b: 2 }` with `a` set to 5
        // gives `{ a: 5, b: 2 }`.
        return { json: Object.fromEntries([...kept, ...written]), binary: item.binary, from: item };
      }),
    ];
  },

  async if({ items, workedOut }) {
    const values = await workedOut();
    // For results of true, false, true the first and third items go to the first output and the
    // second item to the other. The order within each output stays.
    const holds = items.map((_, at) => comparison(values[at]!));
    return [true, false].map((side) => withOrigins(items.filter((_, at) => holds[at] === side)));
  },

  async filter({ items, workedOut }) {
    const values = await workedOut();
    const passes = (_: EngineItem, at: number) => {
      const { conditions, combine } = values[at]!;
      const results = collectionRows(conditions, CONDITIONS).map(({ read }) =>
        comparison(shownChoices(CONDITIONS.fields!, fieldValuesIn(CONDITIONS.fields!, read))),
      );
      // Without any conditions, `every` lets all items pass, while `some` under `or` lets none
      // pass.
      return combine === 'or' ? results.some(Boolean) : results.every(Boolean);
    };
    return [withOrigins(items.filter(passes))];
  },

  merge({ inputs, items, parameters }) {
    if (parameters.mode !== 'byPosition') return [withOrigins(items)];
    // The longest input sets the length. The 0 keeps `Math.max` from giving minus infinity when
    // there are no inputs.
    const length = Math.max(0, ...inputs.map((items) => items.length));
    const merged = Array.from({ length }, (_, at) => {
      // Inputs of 3 items and 1 item give 3 merged ones, the last two from the first input alone.
      // Where both have a key, the later input wins.
      const together = inputs.flatMap((items) => items[at] ?? []);
      const json = joined(together.map((item) => item.json));
      const binary = joined(together.map((item) => item.binary));
      return { json, binary, from: together[0] };
    });
    return [merged];
  },

  /** The first pass receives all items, and each later one the results of a batch. */
  async loop({ items, memory, workedOutOnce }) {
    // Five items in batches of 2: the passes hand out 2, 2 and 1 on the second output. The fourth
    // pass finds `left` empty and gives all results on the first output.
    const held = memory.get(LOOP) as LoopState | undefined;
    const left = held?.left ?? items;
    // What arrives in the first pass is the work itself, not a result, so it must not count as
    // done.
    const done = held ? [...held.done, ...items] : [];
    // Cleared on every pass and set again only if a batch goes out. A loop that has finished can
    // thus be entered anew with other items.
    memory.delete(LOOP);
    if (left.length === 0) return [withOrigins(done), []];

    const { batchSize } = await workedOutOnce();
    // A size of 0 would hand out empty batches and never shorten `left`, so anything below 1, or
    // no whole number, counts as 1.
    const size = Math.max(wholeNumberIn(batchSize) ?? 1, 1);
    memory.set(LOOP, { left: left.slice(size), done } satisfies LoopState);
    return [[], withOrigins(left.slice(0, size))];
  },

  async wait({ items, waitFor, workedOutOnce }) {
    const values = await workedOutOnce();
    // A run that waits for a call or a form goes on with what was sent as its only item. The input
    // items are not passed on, but the first is named as origin.
    if (values.until === 'webhook') return [[{ json: await waitFor({ call: 'webhook' }), from: items[0] }]];
    if (values.until === 'form')
      return [[{ json: await waitFor({ call: 'form', form: runFormOf(values) }), from: items[0] }]];
    // A text that is not a number waits 0 seconds. Both ends of the range are allowed, up to
    // 2,592,000 seconds.
    const seconds = exactNumber(cellText(values.seconds)) ?? 0;
    if (seconds < 0 || seconds > LONGEST_WAIT_SECONDS)
      throw new NodeFailure('等待的時間要在 0 秒到 30 天之間。');
    await waitFor({ ms: seconds * 1000 });
    return [withOrigins(items)];
  },

  async code({ items, parameters, runCode }) {
    const returned = await runCode(cellText(parameters.code));
    // A single value counts as a list of one, so code may return one object instead of an array.
    const list: unknown[] = Array.isArray(returned) ? returned : [returned];
    const made = list.map((each) => {
      const [item] = itemOf(each);
      if (!item) throw new NodeFailure('程式要回傳項目的陣列，例如 [{ "name": "第一筆" }]。');
      return item;
    });
    // Code that gives as many items as it took in has most likely changed each of them.
    return [made.length === items.length ? made.map((item, at) => ({ ...item, from: items[at] })) : made];
  },

  // Fails like any other node, so the error setting that `runTurn` reads still decides whether the
  // run really ends here.
  async stopWithError({ workedOutOnce }) {
    const { message } = await workedOutOnce();
    throw new NodeFailure(cellText(message) || '工作流停止了。');
  },
} satisfies Record<string, NodeRunner>;

/** The type of a loop node, and the key under which it keeps its `LoopState` between its passes. */
export const LOOP = 'loop';

/**
 * A value whose type is none of these three, or null, stays as it is. A text that is no number
 * fails the whole node instead of being written.
 */
function asType(value: unknown, type: string | null): unknown {
  if (type === 'string') return cellText(value);
  if (type === 'boolean') return switchIsOn(value);
  if (type !== 'number') return value;
  const number = writtenNumber(cellText(value));
  if (number === null) throw new NodeFailure(`「${cellText(value)}」不是數字。`);
  return number;
}

const joined = (maps: readonly unknown[]): Values =>
  Object.fromEntries(maps.flatMap((map) => (isPlainRecord(map) ? Object.entries(map) : [])));

function comparison({ value, operator, other }: Values): boolean {
  const [one, two] = [cellText(value), cellText(other)];
  const compare = ownValue(COMPARISONS, cellText(operator));
  // An unknown operator fails the node, since counting it as false would quietly send items the
  // wrong way.
  if (!compare) throw new NodeFailure('不認識這個比較方式。');
  return compare(one, two);
}

/** A Chinese input method may type full-width digits, and people group long numbers: "１２００" and "1,200". */
function writtenNumber(text: string): number | null {
  // NFKC turns "１，２００" into "1,200", which matches the grouping and is read as 1200. "1,20" does
  // not match and keeps its comma.
  const plain = text.normalize('NFKC').trim();
  return exactNumber(GROUPED_NUMBER.test(plain) ? plain.replaceAll(',', '') : plain);
}

const GROUPED_NUMBER = /^[+-]?\d{1,3}(,\d{3})+(\.\d+)?$/;

/** A day, with or without a time. */
const writtenMoment = (text: string) =>
  /^\s*\d{4}[-/]\d{1,2}[-/]\d{1,2}/.test(text) ? Date.parse(text) : Number.NaN;

/** Compares two numbers or two moments. Returns false for any other texts. */
const inOrder = (compare: (one: number, two: number) => boolean) => (one: string, two: string) => {
  // Numbers are tried first, so "10" is greater than "9", which an order of texts would deny. Both
  // must be numbers; otherwise both are read as moments, and a comparison with NaN is false.
  const [first, second] = [writtenNumber(one), writtenNumber(two)];
  if (first !== null && second !== null) return compare(first, second);
  return compare(writtenMoment(one), writtenMoment(two));
};

/**
 * `inOrder` is called while this table is built, so it has to be declared above it.
 */
const COMPARISONS: Readonly<Record<string, (one: string, two: string) => boolean>> = {
  // Compares the exact texts, so "1,200" and "1200" are not equal here, although `greater` and
  // `less` read both as 1200.
  equals: (one, two) => one === two,
  notEquals: (one, two) => one !== two,
  // Every text contains the empty text, so an empty second value makes this true.
  contains: (one, two) => one.includes(two),
  greater: inOrder((one, two) => one > two),
  less: inOrder((one, two) => one < two),
  empty: (one) => one === '',
  notEmpty: (one) => one !== '',
};
