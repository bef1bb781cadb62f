/*
 * Parses the site's descriptions of node types into `NodeType` objects that the form can use
 * without further checks of their properties' types. A bad value is handled in one of three ways:
 * a required property rejects its object, `v.fallback` puts in a default, and `lenientOptional`
 * leaves the property undefined. Lists read with `rowsOf` lose only the entries that do not fit,
 * so one bad field does not cost the type its other fields.
 */
import * as v from 'valibot';
import { lenientOptional, rowsOf } from '../../http/endpoint';
import { isPlainRecord } from '../../value/is-plain-record';
import { isRecord } from '../../value/is-record';
import type { NodeField, NodeType, RowTypes, ShowRule } from './node-type';

// The program needs some values, which are required. All others count as missing if they have a wrong type.

const text = lenientOptional(v.string());
const number = lenientOptional(v.number());
const yes = lenientOptional(v.literal(true));
/**
 * Checks only that the value is an object and not a list. The values inside stay unchecked, so
 * readers must test them.
 */
const plainMap = v.custom<Readonly<Record<string, unknown>>>(isPlainRecord);
const map = lenientOptional(plainMap);
const texts = v.pipe(
  rowsOf(v.string()),
  v.transform((list): readonly string[] => list),
);
// The site sends an empty rule as an empty list.
const showWhen = lenientOptional(v.custom<ShowRule | readonly ShowRule[]>(isRecord));
const choicesShape = lenientOptional(
  rowsOf(v.object({ value: v.union([v.string(), v.number()]), label: v.string() })),
);

const rowTypesShape: v.GenericSchema<unknown, RowTypes> = v.object({
  key: v.string(),
  label: v.fallback(v.string(), ''),
  default: v.string(),
  options: rowsOf(v.object({ value: v.string(), label: v.string(), valueLabel: text, valueKey: text })),
  showWhen,
});

/**
 * The type is written out because the shape refers to itself, which TypeScript cannot infer.
 * `v.lazy` delays that reference until parsing, when the constant exists. `v.object` drops keys
 * that are not listed, so a new optional property of `NodeField` must be added here too, and the
 * compiler does not report it if it is forgotten.
 */
const nodeFieldShape: v.GenericSchema<unknown, NodeField> = v.object({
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
  options: choicesShape,
  multiple: yes,
  numeric: yes,
  choiceKey: text,
  blankReads: text,
  blankReadsDefault: yes,
  aliases: map,
  anyLetterCase: yes,
  typedWord: lenientOptional(v.pipe(plainMap, v.object({ choice: v.optional(v.unknown()) }))),
  rowChoices: map,
  emptyNote: text,
  dependsOn: lenientOptional(texts),
  modes: choicesShape,
  searchPlaceholder: text,
  min: number,
  max: number,
  step: number,
  rows: number,
  content: text,
  language: text,
  fields: lenientOptional(rowsOf(v.lazy(() => nodeFieldShape))),
  addLabel: text,
  addable: yes,
  wrapperKey: text,
  rowsKey: text,
  typeLists: lenientOptional(v.pipe(plainMap, v.record(v.string(), plainMap))),
  inWrapper: lenientOptional(v.object({ field: v.string(), key: v.string() })),
  n8nKeys: lenientOptional(texts),
  readsTopFirst: lenientOptional(texts),
  keyLabel: text,
  valueLabel: text,
  wrapperKeys: lenientOptional(texts),
  rowTypes: lenientOptional(rowTypesShape),
  fallsBackToOptions: yes,
  optionsKey: text,
  optionsList: lenientOptional(v.object({ rows: v.string(), key: v.string() })),
  wholeTextNamesNodes: yes,
});

/**
 * `outputs` accepts entries of any form, because its length is the number of outputs: `[{}, {}]`
 * stays two.
 */
export const nodeTypeShape: v.GenericSchema<unknown, NodeType> = v.object({
  name: v.string(),
  label: v.string(),
  description: v.fallback(v.string(), ''),
  group: v.fallback(v.string(), ''),
  icon: v.fallback(v.string(), ''),
  typeVersion: v.fallback(v.number(), 1),
  fields: v.fallback(rowsOf(nodeFieldShape), []),
  runnable: v.fallback(v.boolean(), true),
  listed: v.fallback(v.boolean(), true),
  inputs: v.fallback(v.number(), 1),
  inputNames: v.fallback(texts, []),
  dynamicInputs: v.fallback(v.boolean(), false),
  outputs: v.fallback(v.array(v.unknown()), []),
  outputNames: v.fallback(texts, []),
  neverRetries: v.fallback(v.boolean(), false),
});
