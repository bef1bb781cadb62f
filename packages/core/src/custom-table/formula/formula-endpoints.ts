/*
 * Describes the two formula requests and the data they carry: reading the list of functions, and
 * checking a formula. The valibot shapes are the single source, because the exported types are
 * inferred from them, so a changed shape changes the types that `formula-check.ts` and
 * `formula-offers.ts` build on.
 */
import * as v from 'valibot';
import { endpoint, rowsOf } from '../../http/endpoint';

/**
 * Only the name is required. A text that is missing or null becomes '', so readers of the inferred
 * type have no null to handle.
 */
const formulaFunctionShape = v.object({
  name: v.string(),
  summary: v.nullish(v.string(), ''),
  signature: v.nullish(v.string(), ''),
  example: v.nullish(v.string(), ''),
  example_result: v.nullish(v.string(), ''),
});
export type FormulaFunction = v.InferOutput<typeof formulaFunctionShape>;

const formulaFunctionGroupShape = v.object({
  key: v.string(),
  label: v.string(),
  functions: rowsOf(formulaFunctionShape),
});
export type FormulaFunctionGroup = v.InferOutput<typeof formulaFunctionGroupShape>;

const formulaFunctionsShape = v.object({
  groups: rowsOf(formulaFunctionGroupShape),
  extra_groups: v.nullish(rowsOf(formulaFunctionGroupShape), null),
  operators: rowsOf(v.object({ symbol: v.string(), summary: v.string() })),
});
export type FormulaFunctions = v.InferOutput<typeof formulaFunctionsShape>;

/**
 * `table_id` and `field_id` may be null but must be present, while the `id` of a field may be
 * absent. `bodyOf` in `formula-check.ts` follows this and leaves out the `id` of an unsaved draft.
 */
const formulaCheckShape = v.object({
  formula: v.string(),
  table_id: v.nullable(v.string()),
  /** Null for a field that is not saved yet. */
  field_id: v.nullable(v.number()),
  /** All fields in the editor, saved or not. */
  fields: v.array(
    v.object({
      id: v.optional(v.number()),
      name: v.string(),
      type: v.string(),
      is_multiple: v.boolean(),
    }),
  ),
});
export type FormulaCheckBody = v.InferOutput<typeof formulaCheckShape>;

/**
 * Only `ok` is required, and `formulaCheckOf` chooses between the states `ok` and `problem` by it
 * alone.
 */
const formulaCheckAnswerShape = v.object({
  ok: v.boolean(),
  /** The name of the result's type. */
  result_label: v.nullish(v.string(), ''),
  /** The position and the text of the error. Lines and columns count from 1. */
  problem: v.nullish(
    v.object({ line: v.number(), column: v.number(), length: v.number(), message: v.string() }),
    null,
  ),
  /** The result for the newest row. */
  preview: v.nullish(
    v.object({ row_title: v.nullish(v.string(), null), value: v.optional(v.unknown()) }),
    null,
  ),
});
export type FormulaCheckAnswer = v.InferOutput<typeof formulaCheckAnswerShape>;

export const formulaEndpoints = {
  functions: endpoint({
    method: 'GET',
    path: '/custom-data/api/formula-functions',
    answer: formulaFunctionsShape,
  }),
  check: endpoint({
    method: 'POST',
    path: '/custom-data/api/formula-check',
    body: formulaCheckShape,
    whenLost: 'again',
    does: 'ask',
    answer: formulaCheckAnswerShape,
  }),
};
