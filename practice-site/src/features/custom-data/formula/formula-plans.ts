import { fieldIdOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';
import { isKnownFieldType } from '@velmora/core/custom-table/field/field-type-traits';
import { isShowCalculation } from '@velmora/core/custom-table/field/show-calculations';
import type { SiteTables } from '../../../kit/feature';
import { formulaFunction, misfitOf, type Argument, type FormulaRun } from './formula-functions';
import { FormulaProblem, parseFormula, type FormulaNode, type Place } from './formula-syntax';
import { one, type FormulaItem, type FormulaItems, type FormulaKind, type FormulaType } from './formula-type';

/** How a formula reads the rows while the value of one of them is calculated. */
export interface PlanRun extends FormulaRun {
  /** The items of a field in the formula's own row, or in a row that it links. */
  readField(rowId: string, field: FormulaField | 'title', isLinked: boolean): FormulaItems;
  /** Counts the steps of the calculation, and stops it after too many. */
  step(count: number): void;
}

/** A formula whose fields were found and whose types fit. */
export interface FormulaPlan {
  type: FormulaType;
  work(rowId: string, run: PlanRun): FormulaItems;
  reads: FieldRead[];
  /** 0 if it reads no other formula; otherwise one more than the highest level among those that it reads. */
  level: number;
}

/** A field that the formula names, and the place of its name. */
export interface FieldRead {
  at: Place;
  fieldId: number | undefined;
}

/** A field of the table whose formula is read. In an editor it may not be saved yet, and then has no id. */
export type FormulaField = Omit<CustomTableField, 'id'> & { id?: number };

const MOST_LEVELS = 10;
const TITLE_NAME = '標題';

const KIND_OF_TYPE: Record<CustomTableFieldType, FormulaKind | null> = {
  string: 'text',
  number: 'number',
  datetime: 'date',
  checkbox: 'boolean',
  url: 'text',
  email: 'text',
  phone: 'text',
  select: 'text',
  user: 'person',
  picture: 'text',
  relation: 'row',
  created_at: 'date',
  updated_at: 'date',
  created_by: 'person',
  row_id: 'text',
  rollup: null,
  formula: null,
};

/**
 * Reads the formulas of the tables as they are now. Make a new one for each request, since it reads each formula once.
 */
export function createFormulaPlans(tables: SiteTables) {
  const known = new Map<number, FormulaPlan | FormulaProblem | 'being read'>();
  const fieldsOf = (tableId: string | null | undefined): readonly FormulaField[] =>
    tables.customTables.get(tableId ?? '')?.fields ?? [];

  /** Reads a formula over the fields of its table, or throws its first problem. */
  function planOf(formula: string, fields: readonly FormulaField[]): FormulaPlan {
    const reads: FieldRead[] = [];
    let level = 0;

    interface Compiled {
      type: FormulaType;
      work(rowId: string, run: PlanRun, current: FormulaItem | undefined): FormulaItems;
    }

    /** Compiles a part of the formula, and counts the steps that it takes whenever it is worked out. */
    function compile(node: FormulaNode, current: FormulaType | null): Compiled {
      const { type, work } = compileByKind(node, current);
      return {
        type,
        work(rowId, run, item) {
          const items = work(rowId, run, item);
          run.step(1 + items.length);
          return items;
        },
      };
    }

    function compileByKind(node: FormulaNode, current: FormulaType | null): Compiled {
      if (node.is === 'value') {
        const { value } = node;
        const kind = ({ string: 'text', number: 'number', boolean: 'boolean' } as const)[
          typeof value as 'string' | 'number' | 'boolean'
        ];
        return { type: one(kind), work: () => (value === '' ? [] : [value]) };
      }
      if (node.is === 'current') {
        if (!current) throw new FormulaProblem(node, 'current 只能寫在 map 或 filter 裡，代表列表的每一項。');
        return { type: current, work: (_row, _run, item) => (item === undefined ? [] : [item]) };
      }
      if (node.is === 'list') return list(node, current);
      return node.is === 'prop' ? prop(node, current) : call(node, current);
    }

    function list(node: FormulaNode & { is: 'list' }, current: FormulaType | null): Compiled {
      const items = node.items.map((item) => compile(item, current));
      const [first] = items;
      if (!first) throw new FormulaProblem(node, '列表裡至少要有一項。');
      const other = items.findIndex(({ type }) => type.kind !== first.type.kind);
      if (other > 0) throw new FormulaProblem(node.items[other]!, '列表裡的每一項要是同一種值。');
      return {
        type: { ...first.type, isList: true },
        work: (...at) => items.flatMap(({ work }) => [...work(...at)]),
      };
    }

    function prop({ of, name, at }: FormulaNode & { is: 'prop' }, current: FormulaType | null): Compiled {
      const row = of && compile(of, current);
      if (row && (row.type.kind !== 'row' || row.type.isList)) {
        const hint =
          row.type.kind === 'row' ? '這是很多筆資料，請用 map 讀每一筆。' : '只有關聯的資料才有欄位可以讀。';
        throw new FormulaProblem(of, hint);
      }
      const offered = row ? fieldsOf(row.type.tableId) : fields;
      const field =
        name === TITLE_NAME
          ? 'title'
          : (offered.find((each) => each.name.trim() === name.trim() && !each.is_hidden) ??
            offered.find((each) => each.name.trim() === name.trim()));
      if (!field) throw new FormulaProblem(at, `沒有「${name}」這個欄位。`, true);
      if (field !== 'title') reads.push({ at, fieldId: field.id });
      return {
        type: field === 'title' ? one('text') : typeOfField(field, offered, at),
        work(rowId, run, item) {
          if (!row) return run.readField(rowId, field, false);
          return row.work(rowId, run, item).flatMap((id) => [...run.readField(String(id), field, true)]);
        },
      };
    }

    function call(node: FormulaNode & { is: 'call' }, current: FormulaType | null): Compiled {
      const { name, nameAt, args } = node;
      const called = formulaFunction(name);
      if (!called) throw new FormulaProblem(nameAt, `沒有「${name}」這個函式。`);
      const { parameters, gives, work } = called;
      const parameterAt = (at: number) => parameters[at] ?? parameters.findLast(({ isRest }) => isRest);
      const needed = parameters.filter(({ isOptional }) => !isOptional).length;
      if (args.length < needed) throw new FormulaProblem(nameAt, `「${name}」要有 ${needed} 個值。`);

      const compiledArgs: Compiled[] = [];
      for (const [at, arg] of args.entries()) {
        const parameter = parameterAt(at);
        if (!parameter) throw new FormulaProblem(arg, `「${name}」不用這麼多值。`);
        const list = compiledArgs[0]?.type;
        const each = compile(arg, parameter.takes === 'each' && list ? { ...list, isList: false } : current);
        const misfit = misfitOf(parameter, each.type);
        if (misfit) throw new FormulaProblem(arg, misfit);
        if (arg.is === 'value' && parameter.among?.includes(String(arg.value)) === false)
          throw new FormulaProblem(
            arg,
            `這裡要寫 ${parameter.among.map((word) => `"${word}"`).join('、')} 其中一個。`,
          );
        compiledArgs.push(each);
      }
      const types = compiledArgs.map(({ type }) => type);
      const type = typeof gives === 'string' ? one(gives) : gives(types);
      if (typeof type === 'string') throw new FormulaProblem(nameAt, type);
      return {
        type,
        work(rowId, run, item) {
          const handed = compiledArgs.map(
            (arg, at): Argument =>
              (each) =>
                arg.work(rowId, run, parameterAt(at)!.takes === 'each' ? each : item),
          );
          return work(handed, run, types);
        },
      };
    }

    function typeOfField(field: FormulaField, siblings: readonly FormulaField[], at: Place): FormulaType {
      if (field.type === 'formula') {
        const plan = field.id === undefined ? null : planOfField(field);
        if (!plan) throw new FormulaProblem(at, `「${field.name}」儲存之後才能讀。`);
        if (plan === 'being read') throw new FormulaProblem(at, `公式繞了一圈，又讀回「${field.name}」。`);
        if (plan instanceof FormulaProblem)
          throw new FormulaProblem(at, `「${field.name}」的公式有問題：${plan.message}`);
        level = Math.max(level, plan.level + 1);
        if (level > MOST_LEVELS) throw new FormulaProblem(at, `「${field.name}」已經讀了太多層公式。`);
        return plan.type;
      }
      if (field.type === 'rollup') return typeOfRollup(field, siblings, at);
      const kind = isKnownFieldType(field.type) ? KIND_OF_TYPE[field.type] : null;
      if (!kind) throw new FormulaProblem(at, `公式讀不了「${field.name}」。`);
      if (kind !== 'row') return { kind, isList: field.is_multiple };
      return { kind, isList: true, tableId: field.relation_table_id };
    }

    function typeOfRollup(rollup: FormulaField, siblings: readonly FormulaField[], at: Place): FormulaType {
      const calculation = rollup.rollup_calculation ?? '';
      if (!isShowCalculation(calculation)) {
        if (calculation === 'date_range') throw new FormulaProblem(at, `公式讀不了「${rollup.name}」。`);
        return one(['earliest', 'latest'].includes(calculation) ? 'date' : 'number');
      }
      const relation = siblings.find(({ id }) => id === rollup.rollup_relation_field_id);
      const targets = fieldsOf(relation?.relation_table_id);
      const read = rollup.rollup_read_field ?? 'title';
      if (read === 'title') return { kind: 'text', isList: true };
      const target = targets.find(({ id }) => id === fieldIdOf(read));
      if (!target) throw new FormulaProblem(at, `「${rollup.name}」讀的欄位已經移除。`, true);
      return { ...typeOfField(target, targets, at), isList: true };
    }

    const { type, work } = compile(parseFormula(formula), null);
    return { type, reads, level, work: (rowId, run) => work(rowId, run, undefined) };
  }

  /** The plan of a saved field, or why there is none. */
  function planOfField(field: FormulaField): FormulaPlan | FormulaProblem | 'being read' {
    const { id = 0, formula, custom_table_id: tableId } = field;
    const held = known.get(id);
    if (held) return held;
    known.set(id, 'being read');
    let plan: FormulaPlan | FormulaProblem;
    try {
      plan = planOf(formula ?? '', fieldsOf(tableId));
    } catch (problem) {
      if (!(problem instanceof FormulaProblem)) throw problem;
      plan = problem;
    }
    known.set(id, plan);
    return plan;
  }

  return {
    planOf,
    planOfField: (field: FormulaField) => {
      const plan = planOfField(field);
      return plan === 'being read' ? new FormulaProblem({ from: 0, to: 0 }, '公式繞了一圈。') : plan;
    },
    /**
     * Must be called with the field whose formula is being checked. If the formula reads its own field through others,
     * it is then refused as a circle.
     */
    treatAsBeingRead: (fieldId: number): void => void known.set(fieldId, 'being read'),
  };
}
