import { isPlainRecord } from '@velmora/core/is-plain-record';
import { ownValue } from '@velmora/core/own-value';
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { numberFromText, switchIsOn } from '@velmora/core/workflow/node-form/field-values';
import { keyValueRowIds, keyValueRows } from '@velmora/core/workflow/node-form/rows/key-value-rows';
import { SET_FIELDS } from '../node-types/flow-types';
import { itemOf, type EngineItem, type ItemLines } from './engine-items';

type Values = Readonly<Record<string, unknown>>;

export interface NodeWork {
  /** Those of all input lines. */
  items: readonly EngineItem[];
  inputs: ItemLines;
  /** As they are saved. */
  parameters: Values;
  /** The parameters for each item, with every Expression worked out. */
  workedOut(): Promise<Values[]>;
  /** Runs code that sees all items, and returns what it returns. */
  runCode(code: string): Promise<unknown>;
  /** Parks the run. */
  waitFor(ms: number): Promise<void>;
}

/** What a person is told of a node that cannot do its work. */
export class NodeFailure extends Error {}

type NodeRunner = (work: NodeWork) => Promise<ItemLines> | ItemLines;

const LONGEST_WAIT_SECONDS = 30 * 24 * 60 * 60;

/** What each type of node does, by the name of the type. */
export const NODE_RUNNERS: Readonly<Record<string, NodeRunner>> = {
  manualTrigger: () => [[{ json: {} }]],

  async setFields({ items, workedOut }) {
    const values = await workedOut();
    return [
      items.map((item, at) => {
        const { fields, keepOthers } = values[at]!;
        const rows = keyValueRows(fields, keyValueRowIds(), SET_FIELDS).filter(({ name }) => name !== '');
        const kept =
          switchIsOn(keepOthers, true) && isPlainRecord(item.json) ? Object.entries(item.json) : [];
        const json = Object.fromEntries([...kept, ...rows.map(({ name, value }) => [name, value] as const)]);
        return { json, binary: item.binary, from: item };
      }),
    ];
  },

  async if({ items, workedOut }) {
    const values = await workedOut();
    const holds = items.map((_, at) => comparison(values[at]!));
    return [true, false].map((side) =>
      items.filter((_, at) => holds[at] === side).map((item) => ({ ...item, from: item })),
    );
  },

  merge({ inputs, items, parameters }) {
    if (parameters.mode !== 'byPosition') return [items.map((item) => ({ ...item, from: item }))];
    const length = Math.max(0, ...inputs.map((line) => line.length));
    const merged = Array.from({ length }, (_, at) => {
      const together = inputs.flatMap((line) => line[at] ?? []);
      const json = joined(together.map((item) => item.json));
      const binary = joined(together.map((item) => item.binary));
      return { json, binary, from: together[0] };
    });
    return [merged];
  },

  async code({ items, parameters, runCode }) {
    const returned = await runCode(cellText(parameters.code));
    const list: unknown[] = Array.isArray(returned) ? returned : [returned];
    const made = list.map((each) => {
      const [item] = itemOf(each);
      if (!item) throw new NodeFailure('程式要回傳項目的陣列，例如 [{ "name": "第一筆" }]。');
      return item;
    });
    // Code that gives as many items as it took in has most likely changed each of them.
    return [made.length === items.length ? made.map((item, at) => ({ ...item, from: items[at] })) : made];
  },

  async stopWithError({ workedOut }) {
    const [values] = await workedOut();
    throw new NodeFailure(cellText(values?.message) || '工作流停止了。');
  },

  async wait({ items, workedOut, waitFor }) {
    const [values] = await workedOut();
    const seconds = numberFromText(cellText(values?.seconds)) ?? 0;
    if (seconds < 0 || seconds > LONGEST_WAIT_SECONDS)
      throw new NodeFailure('等待的時間要在 0 秒到 30 天之間。');
    await waitFor(seconds * 1000);
    return [items.map((item) => ({ ...item, from: item }))];
  },
};

const joined = (maps: readonly unknown[]): Values =>
  Object.fromEntries(maps.flatMap((map) => (isPlainRecord(map) ? Object.entries(map) : [])));

function comparison({ value, operator, other }: Values): boolean {
  const [one, two] = [cellText(value), cellText(other)];
  const compare = ownValue(COMPARISONS, cellText(operator) || 'equals');
  if (!compare) throw new NodeFailure('不認識這個比較方式。');
  return compare(one, two);
}

const numbers = (compare: (one: number, two: number) => boolean) => (one: string, two: string) => {
  const [first, second] = [numberFromText(one), numberFromText(two)];
  return first !== null && second !== null && compare(first, second);
};

const COMPARISONS: Readonly<Record<string, (one: string, two: string) => boolean>> = {
  equals: (one, two) => one === two,
  notEquals: (one, two) => one !== two,
  contains: (one, two) => one.includes(two),
  greater: numbers((one, two) => one > two),
  less: numbers((one, two) => one < two),
  empty: (one) => one === '',
  notEmpty: (one) => one !== '',
};
