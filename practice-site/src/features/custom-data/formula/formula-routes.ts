import { formulaEndpoints } from '@velmora/core/custom-table/formula/formula-endpoints';
import { customTableFieldShape } from '@velmora/core/custom-table/field/custom-table-field';
import * as v from 'valibot';
import { serve, type ReplyOf } from '../../../kit/serve';
import { tableRights } from '../../custom-table/table-rights';
import { createRowReader } from '../row-reader';
import { rowsOfTable } from '../stored-row';
import { FUNCTION_GROUPS, OPERATORS } from './formula-functions';
import { createFormulaPlans, type FormulaField } from './formula-plans';
import { FormulaProblem, type Place } from './formula-syntax';
import { typeName } from './formula-type';

export const formulaRoutes = [
  serve(formulaEndpoints.functions, () => ({
    groups: FUNCTION_GROUPS,
    extra_groups: null,
    operators: [
      ...Object.entries(OPERATORS).map(([symbol, { summary }]) => ({ symbol, summary })),
      ...Object.entries(WORD_SUMMARIES).map(([symbol, summary]) => ({ symbol, summary })),
    ],
  })),

  serve(formulaEndpoints.check, ({ person, body }, site): ReplyOf<typeof formulaEndpoints.check> => {
    const { formula, table_id: tableId, field_id: fieldId, fields: drafts } = body;
    // The preview reads the whole row, including what a view hides from others, so it needs this right.
    if (tableId !== null) tableRights.require(site, person.id, tableId, 'edit_fields');
    const table = site.tables.customTables.get(tableId ?? '');
    const fields = drafts.map((draft): FormulaField => {
      const saved = table?.fields.find(({ id, type }) => id === draft.id && type === draft.type);
      if (saved) return { ...saved, name: draft.name, is_multiple: draft.is_multiple };
      // A new field holds no values yet. A saved one whose type this draft changes is treated as new.
      const { id: _none, ...made } = v.parse(customTableFieldShape, {
        ...draft,
        id: 0,
        custom_table_id: tableId,
      });
      return made;
    });
    const plans = createFormulaPlans(site.tables);
    if (fieldId !== null) plans.treatAsBeingRead(fieldId);

    try {
      const plan = plans.planOf(formula, fields);
      const reader = createRowReader(site, person.id);
      const newest = rowsOfTable(site.tables, tableId ?? '')
        .filter((row) => !row.trashedAt && !row.archivedAt && reader.sees(row))
        .reduce<ReturnType<typeof rowsOfTable>[number] | null>(
          (latest, row) => (latest && latest.createdAt >= row.createdAt ? latest : row),
          null,
        );
      return {
        ok: true,
        result_label: typeName(plan.type),
        problem: null,
        preview: newest && {
          row_title: newest.title,
          value: reader.formulas.previewOf(plan, newest) ?? null,
        },
      };
    } catch (problem) {
      if (!(problem instanceof FormulaProblem)) throw problem;
      return {
        ok: false,
        result_label: '',
        problem: { ...lineAndColumn(formula, problem.place), message: problem.message },
        preview: null,
      };
    }
  }),
];

/** The words of the language that are not functions. */
const WORD_SUMMARIES = {
  and: '兩邊都成立',
  or: '至少一邊成立',
  not: '不成立',
  prop: '讀一個欄位',
  current: '列表裡的這一項',
  true: '是',
  false: '否',
};

/**
 * Returns the position of a problem as a line, a column and a length. Lines and columns count from 1. A problem that
 * continues on the next line is marked to the end of its first line.
 */
function lineAndColumn(formula: string, { from, to }: Place) {
  const before = formula.slice(0, from);
  const lineStart = before.lastIndexOf('\n') + 1;
  const lineEnd = formula.indexOf('\n', from);
  const end = lineEnd < 0 ? to : Math.min(to, lineEnd);
  return {
    line: before.split('\n').length,
    column: from - lineStart + 1,
    length: Math.max(1, end - from),
  };
}
