import { formulaText } from '@velmora/core/custom-table/formula/formula-text';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { Site } from '../../../kit/site';
import { allFields } from '../../custom-table/stored-table';
import { markChanged } from '../change-marks';
import { createFormulaPlans, type FieldRead } from './formula-plans';
import { FormulaProblem } from './formula-syntax';

type FieldReads = Map<number, { formula: string; reads: FieldRead[] }>;

const isFormula = ({ type }: CustomTableField) => type === 'formula';

/** The fields that each formula names. Call it before a change that may rename some of them. */
export function readsOfFormulas({ tables }: Site): FieldReads {
  const plans = createFormulaPlans(tables);
  return new Map(
    allFields(tables)
      .filter(isFormula)
      .flatMap((field) => {
        const plan = plans.planOfField(field);
        return plan instanceof FormulaProblem
          ? []
          : [[field.id, { formula: field.formula ?? '', reads: plan.reads }] as const];
      }),
  );
}

/**
 * Determines the type of the result of each formula, and whether the formula is broken. `before` has the fields that
 * each formula read before a change. If one of them was renamed, its new name is written into the formula.
 */
export function updateFormulas(site: Site, before: FieldReads = new Map()): void {
  const { tables } = site;
  const names = new Map(allFields(tables).map(({ id, name }) => [id, name]));
  const replaceFormulas = (next: (field: CustomTableField) => Partial<CustomTableField>) => {
    for (const { id: tableId, fields } of tables.customTables.all()) {
      const updated = fields.map((field) => (isFormula(field) ? changed(field, next(field)) : field));
      if (updated.every((field, at) => field === fields[at])) continue;
      tables.customTables.patch(tableId, { fields: updated });
      markChanged(site, tableId, 'fields', 'rows');
    }
  };

  replaceFormulas((field) => {
    const was = before.get(field.id);
    return was?.formula === field.formula ? { formula: renamed(was, names) } : {};
  });
  const plans = createFormulaPlans(tables);
  replaceFormulas((field) => {
    const plan = plans.planOfField(field);
    if (plan instanceof FormulaProblem)
      return { broken: plan.isFieldGone ? 'formula_field_gone' : 'formula_unfit' };
    const { kind, isList } = plan.type;
    return {
      broken: null,
      formula_result_type: isList ? 'list' : kind,
      formula_list_of: isList ? kind : null,
    };
  });
}

/** Returns the same object if nothing differs, so that clients do not read an unchanged table again. */
function changed(field: CustomTableField, change: Partial<CustomTableField>): CustomTableField {
  const isSame = Object.entries(change).every(
    ([key, value]) => field[key as keyof CustomTableField] === value,
  );
  return isSame ? field : { ...field, ...change };
}

function renamed({ formula, reads }: { formula: string; reads: FieldRead[] }, names: Map<number, string>) {
  let text = formula;
  // The last name is replaced first, so that the positions of the other names stay right.
  for (const { at, fieldId } of reads.toSorted((one, other) => other.at.from - one.at.from)) {
    const name = names.get(fieldId ?? 0);
    if (name !== undefined) text = text.slice(0, at.from) + formulaText(name) + text.slice(at.to);
  }
  return text;
}
