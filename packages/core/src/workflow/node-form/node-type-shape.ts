import * as v from 'valibot';
import { orAbsent, rowsOf } from '../../http/endpoint';
import { isPlainRecord } from '../../value/is-plain-record';
import { isRecord } from '../../value/is-record';
import type { NodeField, NodeType, RowTypes, ShowRule } from './node-type';

// The program needs some values, which are required. All others count as missing if they have a wrong type.

const text = orAbsent(v.string());
const number = orAbsent(v.number());
const yes = orAbsent(v.literal(true));
const plainMap = v.custom<Readonly<Record<string, unknown>>>(isPlainRecord);
const map = orAbsent(plainMap);
/** `v.object` without required keys would also accept a list. */
const mapWith = <Entries extends v.ObjectEntries>(entries: Entries) =>
  orAbsent(v.pipe(plainMap, v.object(entries)));
const texts = v.pipe(
  rowsOf(v.string()),
  v.transform((list): readonly string[] => list),
);
// The site sends an empty rule as an empty list.
const showWhen = orAbsent(v.custom<ShowRule | readonly ShowRule[]>(isRecord));
const choices = orAbsent(rowsOf(v.object({ value: v.union([v.string(), v.number()]), label: v.string() })));

const rowTypes: v.GenericSchema<unknown, RowTypes> = v.object({
  key: v.string(),
  label: v.fallback(v.string(), ''),
  default: v.string(),
  options: rowsOf(v.object({ value: v.string(), label: v.string(), valueLabel: text, valueKey: text })),
  showWhen,
});

const nodeField: v.GenericSchema<unknown, NodeField> = v.object({
  kind: v.string(),
  key: v.string(),
  label: v.fallback(v.string(), ''),
  description: v.fallback(v.string(), ''),
  default: v.optional(v.unknown(), null),
  required: v.fallback(v.boolean(), false),
  allowsExpression: v.fallback(v.boolean(), false),
  showWhen,
  section: text,
  hiddenOnPrivateWorkflow: yes,
  options: choices,
  multiple: yes,
  numeric: yes,
  choiceKey: text,
  blankReads: text,
  blankReadsDefault: yes,
  aliases: map,
  anyLetterCase: yes,
  typedWord: mapWith({ choice: v.optional(v.unknown()), field: text }),
  rowChoices: mapWith({ field: text, labelKey: text }),
  emptyNote: text,
  dependsOn: orAbsent(texts),
  credentialTypes: orAbsent(texts),
  modes: choices,
  searchPlaceholder: text,
  min: number,
  max: number,
  step: number,
  rows: number,
  content: text,
  language: text,
  fields: orAbsent(rowsOf(v.lazy(() => nodeField))),
  addLabel: text,
  addable: yes,
  wrapperKey: text,
  rowsKey: text,
  typeLists: orAbsent(v.pipe(plainMap, v.record(v.string(), plainMap))),
  inWrapper: orAbsent(v.object({ field: v.string(), key: v.string() })),
  n8nKeys: orAbsent(texts),
  readsTopFirst: orAbsent(texts),
  keyLabel: text,
  valueLabel: text,
  wrapperKeys: orAbsent(texts),
  rowTypes: orAbsent(rowTypes),
  fallsBackToOptions: yes,
  optionsKey: text,
  optionsList: orAbsent(v.object({ rows: v.string(), key: v.string() })),
  wholeTextNamesNodes: yes,
});

export const nodeTypeShape: v.GenericSchema<unknown, NodeType> = v.object({
  name: v.string(),
  label: v.string(),
  description: v.fallback(v.string(), ''),
  group: v.fallback(v.string(), ''),
  icon: v.fallback(v.string(), ''),
  typeVersion: v.fallback(v.number(), 1),
  fields: v.fallback(rowsOf(nodeField), []),
  runnable: v.fallback(v.boolean(), true),
  listed: v.fallback(v.boolean(), true),
  inputs: v.fallback(v.number(), 1),
  inputNames: v.fallback(texts, []),
  dynamicInputs: v.fallback(v.boolean(), false),
  outputs: v.fallback(v.array(v.unknown()), []),
  outputNames: v.fallback(texts, []),
  neverRetries: v.fallback(v.boolean(), false),
});
