/*
 * Declares the nodes that steer, wait for or reshape items, along with the fields that some of
 * them are built from. The shared parts come first because the list reads them while the module
 * loads. The form inputs are borrowed from `trigger-types`, so a form that a waiting run shows has
 * the same fields as one that starts a run. `if` and `filter` draw on one set of operators, which
 * keeps their comparisons alike.
 */
import { STICKY_NOTE } from '@velmora/core/workflow/graph/workflow-graph';
import type { NodeType } from '@velmora/core/workflow/node-form/node-type';
import { field, nodeType, TAKES_EXPRESSIONS, choice } from './declare-node-type';
import { FORM_FIELDS } from './trigger-types';

/**
 * Names the node type and begins the key `runWorkflow.workflow`, under which the site looks up the
 * choices of its one field. Those leave out the asking workflow itself and any workflow that it
 * may not view.
 */
export const RUN_WORKFLOW = 'runWorkflow';

/**
 * The order of the keys is the order of the options, and `choice` makes the first one the default,
 * so moving another operator above `equals` would change what `if` starts with. The default row of
 * `CONDITIONS` writes `equals` out and would not follow. An operator added here that compares with
 * a second value must also be added to `NEEDS_OTHER_VALUE`, or its `other` field stays unmatched;
 * `empty` and `notEmpty` are left out there on purpose of that rule.
 */
const OPERATORS = {
  equals: '等於',
  notEquals: '不等於',
  contains: '包含',
  greater: '大於',
  less: '小於',
  empty: '是空的',
  notEmpty: '不是空的',
};
/** Shows the second value only for the operators that compare with one. */
const NEEDS_OTHER_VALUE = { operator: ['equals', 'notEquals', 'contains', 'greater', 'less'] };

/** The conditions of 「篩選」. Other programs store them inside an object, next to the way in which they combine. */
export const CONDITIONS = field('collection', 'conditions', '條件', {
  addLabel: '新增條件',
  wrapperKey: 'conditions',
  default: [{ value: '', operator: 'equals', other: '' }],
  fields: [
    field('text', 'value', '值', { ...TAKES_EXPRESSIONS, n8nKeys: ['leftValue'] }),
    choice('operator', '比較方式', OPERATORS, {
      choiceKey: 'operation',
      aliases: { gt: 'greater', lt: 'less', larger: 'greater', smaller: 'less' },
    }),
    field('text', 'other', '比較的值', {
      ...TAKES_EXPRESSIONS,
      n8nKeys: ['rightValue'],
      showWhen: NEEDS_OTHER_VALUE,
    }),
  ],
});

/**
 * Starts as `and`, the first key. The `field` inside `inWrapper` repeats the key of `CONDITIONS`,
 * so the two must be renamed together.
 */
export const COMBINE = choice(
  'combine',
  '要符合',
  { and: '全部條件', or: '任何一個條件' },
  { inWrapper: { field: 'conditions', key: 'combinator' } },
);

/** The field of a 「設定欄位」 node that holds the names and values to set. */
export const SET_FIELDS = field('keyValue', 'fields', '欄位', {
  ...TAKES_EXPRESSIONS,
  n8nKeys: ['assignments'],
  wrapperKeys: ['assignments', 'values'],
  keyLabel: '名稱',
  valueLabel: '值',
  addLabel: '新增欄位',
  rowTypes: {
    key: 'type',
    label: '型別',
    default: 'any',
    options: [
      { value: 'any', label: '照原樣' },
      { value: 'string', label: '文字' },
      { value: 'number', label: '數字' },
      { value: 'boolean', label: '是或否' },
    ],
  },
});

/**
 * Names belong to outputs by position, so both arrays must keep the same length and order: output
 * 0 of `if` is 「真」 and output 1 is 「假」, while output 0 of `loop` is 「完成」 and output 1 is 「每一批」. In
 * `merge`, `inputs` and the default of `numberInputs` are both 2 and should change together.
 * `wait` starts as `time`, which matches `seconds`; `form` matches the title and the form inputs,
 * and `webhook` matches no further field. `FORM_FIELDS` is spread into a new object there, because
 * setting `showWhen` on the shared one would also affect the form trigger.
 */
export const FLOW_TYPES: NodeType[] = [
  nodeType({
    name: 'if',
    label: '條件判斷',
    description: '依條件把項目分成兩路。',
    group: 'core',
    icon: 'split',
    outputs: [{}, {}],
    outputNames: ['真', '假'],
    fields: [
      field('text', 'value', '值', TAKES_EXPRESSIONS),
      choice('operator', '比較方式', OPERATORS),
      field('text', 'other', '比較的值', { ...TAKES_EXPRESSIONS, showWhen: NEEDS_OTHER_VALUE }),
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
      choice('mode', '合併方式', { append: '接在後面', byPosition: '依順序合成一筆' }),
      field('number', 'numberInputs', '輸入的數量', { default: 2, min: 2, max: 10 }),
    ],
  }),
  nodeType({
    name: 'loop',
    label: '迴圈',
    description: '把項目分批，一批做完再做下一批。',
    group: 'core',
    icon: 'repeat',
    outputs: [{}, {}],
    outputNames: ['完成', '每一批'],
    fields: [
      field('notice', 'how', '', { content: '「每一批」後面的最後一個節點要接回這裡，才會做下一批。' }),
      field('number', 'batchSize', '一批幾筆', { ...TAKES_EXPRESSIONS, default: 1, min: 1 }),
    ],
  }),
  nodeType({
    name: 'wait',
    label: '等待',
    description: '等一段時間、等別的程式呼叫，或等人填完表單再繼續。',
    group: 'core',
    icon: 'clock',
    neverRetries: true,
    fields: [
      choice('until', '等什麼', { time: '一段時間', webhook: '別的程式呼叫', form: '有人填完表單' }),
      field('number', 'seconds', '秒數', {
        ...TAKES_EXPRESSIONS,
        default: 5,
        min: 0,
        showWhen: { until: 'time' },
      }),
      field('text', 'title', '表單標題', { ...TAKES_EXPRESSIONS, showWhen: { until: 'form' } }),
      { ...FORM_FIELDS, showWhen: { until: 'form' } },
    ],
  }),
  nodeType({
    name: 'code',
    label: '程式碼',
    description: '用 JavaScript 處理所有項目，並回傳新的項目。',
    group: 'core',
    icon: 'code',
    fields: [
      field('code', 'code', '程式碼', {
        n8nKeys: ['jsCode'],
        language: 'javascript',
        rows: 12,
        default: 'return $input.all();',
        wholeTextNamesNodes: true,
      }),
    ],
  }),
  nodeType({
    name: RUN_WORKFLOW,
    label: '執行工作流',
    description: '把項目交給另一個工作流，等它做完。',
    group: 'core',
    icon: 'workflow',
    fields: [
      field('dynamicSelect', 'workflow', '工作流', {
        required: true,
        emptyNote: '還沒有工作流開放給這個工作流。請在那個工作流的「權限」加上它。',
      }),
    ],
  }),
  nodeType({
    name: 'stopWithError',
    label: '停止並報錯',
    description: '讓這次執行以失敗結束。',
    group: 'core',
    icon: 'x',
    neverRetries: true,
    fields: [field('textarea', 'message', '錯誤訊息', { ...TAKES_EXPRESSIONS, required: true })],
  }),
  nodeType({
    name: STICKY_NOTE,
    label: '便利貼',
    group: 'core',
    icon: 'note',
    runnable: false,
    listed: false,
    fields: [
      field('textarea', 'content', '內容', {
        rows: 8,
        description: '行首的「# 」是標題，兩個星號之間的字是粗體。',
      }),
      choice('color', '顏色', { yellow: '黃', blue: '藍', green: '綠', red: '紅', purple: '紫', gray: '灰' }),
    ],
  }),
  nodeType({
    name: 'setFields',
    label: '設定欄位',
    description: '在每個項目上寫入欄位。',
    group: 'transform',
    icon: 'pencil',
    fields: [SET_FIELDS, field('boolean', 'keepOthers', '保留其他欄位', { default: true })],
  }),
  nodeType({
    name: 'filter',
    label: '篩選',
    description: '只留下符合條件的項目。',
    group: 'transform',
    icon: 'filter',
    fields: [COMBINE, CONDITIONS],
  }),
];
