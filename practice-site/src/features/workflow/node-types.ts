/*
 * Describes each kind of workflow node as plain data: its name, texts, icon, inputs, outputs and
 * form fields. Entries pass through `nodeType` and their fields through `field`, which supply
 * whatever an entry leaves out, so an entry states just what sets it apart. The list is built
 * once, when the module loads, and is then indexed by name, so a lookup returns the same object
 * that stands in the list.
 */
import type { NodeField, NodeType } from '@velmora/core/workflow/node-form/node-type';

/**
 * Completes an entry with defaults. `own` is spread last and therefore wins: `if` replaces the
 * single output with two, and `merge` raises `inputs` from 1 to 2. A key passed explicitly as
 * undefined would also win and erase its default. The arrays are created anew on each call, so two
 * types never share a default `fields` or `outputs` array.
 */
const nodeType = (
  own: Pick<NodeType, 'name' | 'label' | 'group' | 'icon'> & Partial<NodeType>,
): NodeType => ({
  description: '',
  typeVersion: 1,
  fields: [],
  runnable: true,
  listed: true,
  inputs: 1,
  inputNames: [],
  dynamicInputs: false,
  outputs: [{}],
  outputNames: [],
  neverRetries: false,
  ...own,
});

/**
 * Works like `nodeType`, for one form field. Without a `default` the field holds null, as the
 * `value` field of `if` does, while `numberInputs` starts at 2. Settings such as `showWhen` or
 * `options` are absent unless the caller gives them.
 */
const field = (own: Pick<NodeField, 'kind' | 'key' | 'label'> & Partial<NodeField>): NodeField => ({
  description: '',
  default: null,
  required: false,
  allowsExpression: false,
  ...own,
});

/** The field of 「設定欄位」 that holds the names and values. */
export const SET_FIELDS = field({
  kind: 'keyValue',
  key: 'fields',
  label: '欄位',
  keyLabel: '名稱',
  valueLabel: '值',
  addLabel: '新增欄位',
  allowsExpression: true,
});

/** The node types of this site, in the order in which it lists them. */
export const NODE_TYPES: readonly NodeType[] = [
  nodeType({
    name: 'manualTrigger',
    label: '手動觸發',
    description: '按下「執行」時開始。',
    group: 'trigger',
    icon: 'play',
  }),
  nodeType({
    name: 'setFields',
    label: '設定欄位',
    description: '在每個項目上寫入欄位。',
    group: 'transform',
    icon: 'pen',
    fields: [SET_FIELDS, field({ kind: 'boolean', key: 'keepOthers', label: '保留其他欄位', default: true })],
  }),
  nodeType({
    name: 'if',
    label: '條件判斷',
    description: '依條件把項目分成兩路。',
    group: 'core',
    icon: 'split',
    outputs: [{}, {}],
    outputNames: ['真', '假'],
    fields: [
      field({ kind: 'text', key: 'value', label: '值', allowsExpression: true }),
      field({
        kind: 'select',
        key: 'operator',
        label: '比較方式',
        default: 'equals',
        options: [
          { value: 'equals', label: '等於' },
          { value: 'notEquals', label: '不等於' },
          { value: 'contains', label: '包含' },
          { value: 'greater', label: '大於' },
          { value: 'less', label: '小於' },
          { value: 'empty', label: '是空的' },
          { value: 'notEmpty', label: '不是空的' },
        ],
      }),
      field({
        kind: 'text',
        key: 'other',
        label: '比較的值',
        allowsExpression: true,
        showWhen: { operator: ['equals', 'notEquals', 'contains', 'greater', 'less'] },
      }),
    ],
  }),
  nodeType({
    name: 'merge',
    label: '合併',
    description: '等各路的項目都到了，再合成一路。',
    group: 'core',
    icon: 'merge',
    inputs: 2,
    dynamicInputs: true,
    fields: [
      field({
        kind: 'select',
        key: 'mode',
        label: '合併方式',
        default: 'append',
        options: [
          { value: 'append', label: '接在後面' },
          { value: 'byPosition', label: '依順序合成一筆' },
        ],
      }),
      field({ kind: 'number', key: 'numberInputs', label: '輸入的數量', default: 2, min: 2, max: 10 }),
    ],
  }),
  nodeType({
    name: 'code',
    label: '程式碼',
    description: '用 JavaScript 處理所有項目，並回傳新的項目。',
    group: 'core',
    icon: 'code',
    fields: [
      field({
        kind: 'code',
        key: 'code',
        label: '程式碼',
        language: 'javascript',
        rows: 12,
        default: 'return $input.all();',
      }),
    ],
  }),
  nodeType({
    name: 'wait',
    label: '等待',
    description: '等一段時間再繼續。',
    group: 'core',
    icon: 'clock',
    neverRetries: true,
    fields: [
      field({ kind: 'number', key: 'seconds', label: '秒數', default: 5, min: 0, allowsExpression: true }),
    ],
  }),
  nodeType({
    name: 'stopWithError',
    label: '停止並報錯',
    description: '讓這次執行以失敗結束。',
    group: 'core',
    icon: 'stop',
    neverRetries: true,
    fields: [
      field({ kind: 'textarea', key: 'message', label: '錯誤訊息', required: true, allowsExpression: true }),
    ],
  }),
  nodeType({
    name: 'stickyNote',
    label: '便利貼',
    group: 'core',
    icon: 'note',
    runnable: false,
    listed: false,
  }),
];

/**
 * Must stay below the list, which it reads while the module loads. Names have to be unique: with
 * two entries of one name, the map would keep the later one, although the list would still contain
 * both.
 */
const BY_NAME = new Map(NODE_TYPES.map((type) => [type.name, type]));

/**
 * The name must match exactly, including case; an unknown one gives undefined. Types with `listed:
 * false` are found too, so `stickyNote` returns its entry.
 */
export const nodeTypeOf = (name: string): NodeType | undefined => BY_NAME.get(name);
