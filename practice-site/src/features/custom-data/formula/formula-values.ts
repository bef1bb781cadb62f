/*
 * Runs compiled formula plans against stored rows and turns the resulting items into text or
 * response values. Each value gets its own run object, through which the plan reads fields; when
 * such a field is itself a formula or a rollup, the work continues on that same run, so nested
 * work shares one cache and one step count. The plans and the overall step count live as long as
 * the object that `createFormulas` returns.
 */
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { FormulaFieldValue } from '@velmora/core/custom-table/field/formula-value';
import { UNKNOWN_PERSON_NAME } from '@velmora/core/custom-table/field/person-value';
import { isShowCalculation } from '@velmora/core/custom-table/field/show-calculations';
import type { ColumnStatistic } from '@velmora/core/dataset/statistics/column-statistics';
import type { Site } from '../../../kit/site';
import { fieldValueKind, itemsOf, startOf } from '../field-values';
import { figureOf } from '../figures';
import { rollupSource } from '../rollup-source';
import { linkedRows, type StoredRow } from '../stored-row';
import { dateWords } from '../taipei-clock';
import { createFormulaPlans, type FormulaField, type FormulaPlan, type PlanRun } from './formula-plans';
import { FormulaProblem } from './formula-syntax';
import { roundedNumber, type FormulaItem, type FormulaItems, type FormulaType } from './formula-type';

/** What the reader may see of rows that a formula reads through links. The formula's own row is read whole. */
export interface LinkedRowAccess {
  sees(row: StoredRow): boolean;
  /**
   * `token` is `title` or the token made from a field's id. A linked read needs both this and
   * `sees`.
   */
  seesCard(row: StoredRow, token: string): boolean;
}

/** A value that needs more steps stays empty. */
const MOST_STEPS = 100_000;
/** The limit for all values of one request together. */
const MOST_STEPS_AT_ONCE = 20_000_000;
/**
 * A longer joined text is not cut short: the whole formula value becomes empty.
 */
const MOST_CHARACTERS = 10_000;

class TooMuchWork extends Error {}

/** Works out the 公式 fields of rows, for one reader and one request. */
export function createFormulas(site: Site, access: LinkedRowAccess) {
  const plans = createFormulaPlans(site.tables);
  // Never reset, so once the shared limit is passed, every later value from this object is empty
  // too.
  let stepsOfAll = 0;

  function wordsOf(item: FormulaItem, { kind }: FormulaType): string {
    switch (kind) {
      case 'number':
        // Only the words are rounded; the items handed to statistics keep their full precision.
        return String(roundedNumber(Number(item)));
      case 'boolean':
        return item === true ? '是' : '否';
      case 'date':
        return dateWords(String(item));
      case 'person':
        return site.tables.people.get(String(item))?.name ?? UNKNOWN_PERSON_NAME;
      case 'row': {
        const row = site.tables.customRows.get(String(item));
        return row && access.seesCard(row, 'title') ? row.title : '';
      }
      case 'text':
        return String(item);
    }
  }

  function workOut(plan: FormulaPlan, rowId: string): FormulaItems {
    // Keyed by row and field, so a formula reached by several paths within one value is worked out
    // once. `readField` checks access before it gets here, so a cached result does not skip that
    // check.
    const known = new Map<string, FormulaItems>();
    let steps = 0;

    function readFormula(row: StoredRow, field: FormulaField): FormulaItems {
      const key = `${row.id} ${field.id}`;
      const read = plans.planOfField(field);
      if (!known.has(key)) known.set(key, read instanceof FormulaProblem ? [] : read.work(row.id, run));
      return known.get(key)!;
    }

    function readRollup(row: StoredRow, field: FormulaField): FormulaItems {
      const source = rollupSource(site.tables, row, field as CustomTableField);
      if (!source) return [];
      const { linked, target } = source;
      // One entry per linked row, with an empty list where the reader may not see the row or the
      // field.
      const column = linked.map((each) => run.readField(each.id, target, true));
      const calculation = field.rollup_calculation;
      if (calculation === 'show_values') return column.flat();
      // Duplicates go and the first order stays: `[[3], [3, 5]]` gives 3, 5 here, but 3, 3, 5 for
      // `show_values`.
      if (isShowCalculation(calculation)) return [...new Set(column.flat())];
      const figure = figureOf(
        calculation as ColumnStatistic,
        column.map((items) => [...items]),
      );
      // Tests the type and not the truth of the figure, so a result of 0 is kept.
      return typeof figure === 'number' || typeof figure === 'string' ? [figure] : [];
    }

    const run: PlanRun = {
      now: new Date(site.now()).toISOString(),
      wordsOf,
      join(parts, between = '') {
        // Counts a separator after the last part too: `ab` and `cd` joined by a comma and a space
        // count as 8, though the text has 6. Checking before the join avoids building a huge text.
        const length = parts.reduce((sum, part) => sum + part.length + between.length, 0);
        if (length > MOST_CHARACTERS) throw new TooMuchWork();
        // Long texts need memory, so joining them also counts as steps.
        run.step(length >> 4);
        return parts.join(between);
      },
      step(count) {
        steps += count;
        stepsOfAll += count;
        if (steps > MOST_STEPS || stepsOfAll > MOST_STEPS_AT_ONCE) throw new TooMuchWork();
      },
      readField(id, field, isLinked) {
        const row = site.tables.customRows.get(id);
        const token = field === 'title' ? 'title' : fieldTokenOf(field.id ?? 0);
        // A missing row and a hidden one both read as empty, so the formula can't tell them apart.
        if (!row || (isLinked && !(access.sees(row) && access.seesCard(row, token)))) return [];
        if (field === 'title') return row.title.trim() === '' ? [] : [row.title];
        if (field.type === 'formula') return readFormula(row, field);
        if (field.type === 'rollup') return readRollup(row, field);
        return readItems(row, field as CustomTableField);
      },
    };

    try {
      return plan.work(rowId, run);
    } catch (fault) {
      // Partial results are dropped. Other errors are passed on, so that real faults are not shown
      // as empty values.
      if (fault instanceof TooMuchWork) return [];
      throw fault;
    }
  }

  function readItems(row: StoredRow, field: CustomTableField): FormulaItems {
    const items = itemsOf(row, field);
    switch (field.type) {
      case 'datetime':
        return items.map(startOf);
      case 'checkbox':
        // A checkbox is never empty to a formula: without stored items it reads as false.
        return [items.length > 0];
      case 'relation':
        // This filter also applies to the formula's own row, so links to rows that the reader
        // can't see are not counted.
        return linkedRows(site.tables, items)
          .filter(access.sees)
          .map(({ id }) => id);
      case 'picture':
        return items.map((item) => (fieldValueKind(field.type).send!(item, site) as { url: string }).url);
      case 'select':
        return items.map((item) => fieldValueKind(field.type).wordsOf!(item, field, site)).filter(Boolean);
      default:
        // The cast checks nothing. A field type whose stored items are not plain strings, numbers
        // or booleans needs its own case above.
        return items as FormulaItem[];
    }
  }

  function itemsIn(
    row: StoredRow,
    field: CustomTableField,
  ): { items: FormulaItems; type: FormulaType } | null {
    const plan = plans.planOfField(field);
    // Null means a broken formula, while an empty `items` means that it worked but gave no value.
    return plan instanceof FormulaProblem ? null : { items: workOut(plan, row.id), type: plan.type };
  }

  function sent(items: FormulaItems, type: FormulaType): FormulaFieldValue | undefined {
    const words = items.map((item) => wordsOf(item, type));
    // A list keeps items whose words are empty, such as a row with a hidden title, and is left out
    // only when it has no items.
    if (type.isList) return words.length > 0 ? { type: 'list', words } : undefined;
    const [first = ''] = words;
    // Tests the words, not the item, so false passes as 否 and is sent as a real value.
    if (first === '') return undefined;
    if (type.kind === 'boolean') return { type: 'boolean', value: items[0] === true, words: first };
    return { type: type.kind, words: first };
  }

  return {
    /** For statistics. A date is in ISO form. */
    itemsOf: (row: StoredRow, field: CustomTableField): unknown[] => [...(itemsIn(row, field)?.items ?? [])],
    wordsOf(row: StoredRow, field: CustomTableField): string {
      const worked = itemsIn(row, field);
      return worked ? worked.items.map((item) => wordsOf(item, worked.type)).join('、') : '';
    },
    /** The value as a response holds it. Undefined for an empty one, and for a formula that is broken. */
    valueOf(row: StoredRow, field: CustomTableField): FormulaFieldValue | undefined {
      const worked = itemsIn(row, field);
      return worked ? sent(worked.items, worked.type) : undefined;
    },
    /** The value of a formula that is not saved yet. */
    previewOf: (plan: FormulaPlan, row: StoredRow) => sent(workOut(plan, row.id), plan.type),
  };
}
