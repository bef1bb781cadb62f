/*
 * Declares the nodes with which a run can begin, and the two collections of rows that forms and AI
 * tools ask for. `flow-types` imports `FORM_FIELDS` from here and spreads it while loading, so
 * this module must not import that one in return: in such a cycle the constant could be read
 * before it has a value. The default of `FORM_FIELDS` wraps its row in an object under `values`,
 * the same word as its `rowsKey`, whereas `TOOL_INPUTS` starts as a bare empty list.
 */
import {
  EVERY_UNIT_OPTIONS,
  HOUR_RANGE,
  MINUTE_RANGE,
  SCHEDULE_MODE_OPTIONS,
  WEEKDAY_OPTIONS,
} from '@velmora/core/ai-agent/scheduled-work/schedule-fields';
import type { NodeType } from '@velmora/core/workflow/node-form/node-type';
import { MANUAL_TRIGGER } from '@velmora/core/workflow/run/run-button';
import { field, nodeType, choice } from './declare-node-type';

/**
 * This constant and the four after it are the `name` of their entries in the list below, and so
 * the keys by which `nodeTypeOf` finds them. A changed string makes a lookup by the old one return
 * undefined.
 */
export const SCHEDULE_TRIGGER = 'scheduleTrigger';
export const WEBHOOK_TRIGGER = 'webhookTrigger';
/**
 * The form trigger holds `FORM_FIELDS` itself, not a copy, so edits to that constant reach it
 * directly.
 */
export const FORM_TRIGGER = 'formTrigger';
export const AI_TOOL_TRIGGER = 'aiToolTrigger';
/**
 * Has no settings, like the manual trigger; its `fields` is the empty list that `nodeType`
 * supplies.
 */
export const ERROR_TRIGGER = 'errorTrigger';

/** The inputs of a form, also of one that a waiting run shows. */
export const FORM_FIELDS = field('collection', 'formFields', '表單欄位', {
  addLabel: '新增欄位',
  rowsKey: 'values',
  default: { values: [{ label: '姓名', type: 'text', required: true }] },
  fields: [
    field('text', 'label', '名稱', { required: true, n8nKeys: ['fieldLabel'] }),
    choice(
      'type',
      '種類',
      { text: '一行文字', textarea: '多行文字', number: '數字', email: '電子郵件' },
      { n8nKeys: ['fieldType'] },
    ),
    field('boolean', 'required', '必填', { n8nKeys: ['requiredField'], default: false }),
  ],
});

/** The data that an AI agent must give when it uses the workflow as a tool. */
export const TOOL_INPUTS = field('collection', 'toolInputs', '要給它的資料', {
  addLabel: '新增資料',
  default: [],
  fields: [field('text', 'name', '名稱', { required: true }), field('text', 'description', '說明')],
});

/**
 * These come first in the site's list of node types. A new schedule has the mode `daily`, which
 * matches `atHour` 9 and `atMinute` 0, so it means 09:00; `weekly` adds the weekdays to these,
 * `every` matches the count and its unit, and `cron` the expression alone. `timeZone` has no
 * condition and applies to each mode. In the webhook, `choice` would make `GET` the default as the
 * first key, but the `default` passed to it is spread later and makes it `POST`. `respond` passes
 * none and starts as `immediately`.
 */
export const TRIGGER_TYPES: NodeType[] = [
  nodeType({
    name: MANUAL_TRIGGER,
    label: '手動觸發',
    description: '按下「執行」時開始。',
    group: 'trigger',
    icon: 'play',
  }),
  nodeType({
    name: SCHEDULE_TRIGGER,
    label: '排程',
    description: '工作流啟用時，時間到了就開始。',
    group: 'trigger',
    icon: 'clock',
    fields: [
      field('select', 'mode', '多久一次', {
        default: 'daily',
        blankReadsDefault: true,
        options: SCHEDULE_MODE_OPTIONS,
      }),
      field('number', 'everyCount', '間隔', { default: 1, min: 1, max: 59, showWhen: { mode: 'every' } }),
      field('select', 'everyUnit', '單位', {
        default: 'hours',
        options: EVERY_UNIT_OPTIONS,
        showWhen: { mode: 'every' },
      }),
      field('select', 'weekdays', '星期幾', {
        multiple: true,
        default: ['1'],
        options: WEEKDAY_OPTIONS,
        showWhen: { mode: 'weekly' },
      }),
      field('number', 'atHour', '幾點', {
        ...HOUR_RANGE,
        default: 9,
        showWhen: { mode: ['daily', 'weekly'] },
      }),
      field('number', 'atMinute', '幾分', {
        ...MINUTE_RANGE,
        default: 0,
        showWhen: { mode: ['daily', 'weekly'] },
      }),
      field('text', 'cron', 'Cron 運算式', {
        default: '0 9 * * *',
        description: '分、時、日、月、星期，以空白隔開。',
        showWhen: { mode: 'cron' },
      }),
      field('text', 'timeZone', '時區', { description: '例如 Asia/Tokyo。留空就用工作流設定的時區。' }),
    ],
  }),
  nodeType({
    name: WEBHOOK_TRIGGER,
    label: 'Webhook',
    description: '有人呼叫它的網址時開始。',
    group: 'trigger',
    icon: 'webhook',
    fields: [
      field('notice', 'addresses', '', {
        content: '網址在上方「更多」選單裡。正式網址要等工作流啟用，才會回應。',
      }),
      choice(
        'method',
        '方法',
        { GET: 'GET', POST: 'POST' },
        { default: 'POST', n8nKeys: ['httpMethod'], anyLetterCase: true },
      ),
      field('text', 'path', '路徑', { description: '網址的最後一段。留空就用節點自己的代號。' }),
      choice(
        'respond',
        '什麼時候回應',
        { immediately: '一收到就回應', lastNode: '等最後一個節點做完' },
        { n8nKeys: ['responseMode'], aliases: { onReceived: 'immediately' } },
      ),
      field('password', 'secret', '密鑰', {
        section: '保護',
        description: '填了以後，呼叫的人要在標頭 X-Webhook-Secret 附上同一個密鑰。',
      }),
    ],
  }),
  nodeType({
    name: FORM_TRIGGER,
    label: '表單',
    description: '有人送出表單時開始。',
    group: 'trigger',
    icon: 'form',
    fields: [
      field('text', 'title', '標題', { n8nKeys: ['formTitle'], required: true }),
      field('textarea', 'description', '說明', { n8nKeys: ['formDescription'], rows: 3 }),
      FORM_FIELDS,
    ],
  }),
  nodeType({
    name: AI_TOOL_TRIGGER,
    label: 'AI 工具',
    description: 'AI Agent 需要它時開始。',
    group: 'trigger',
    icon: 'sparkles',
    fields: [
      field('text', 'toolName', '工具名稱', { required: true }),
      field('textarea', 'toolDescription', '什麼時候該用它', { required: true, rows: 3 }),
      TOOL_INPUTS,
    ],
  }),
  nodeType({
    name: ERROR_TRIGGER,
    label: '錯誤觸發',
    description: '別的工作流失敗，並指定這個工作流處理時開始。',
    group: 'trigger',
    icon: 'alert',
  }),
];
