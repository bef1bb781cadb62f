/*
 * Declares the nodes that read or change something beyond the items themselves: table rows, work
 * for an AI, HTTP requests, mail and files. Everything here is data, built once at load by the
 * helpers of `declare-node-type`. The `dynamicSelect` fields carry no options of their own;
 * `choicesOf` finds these per site, under a key made of the node type and the field key.
 * `showWhen` ties a field to the value of a neighbouring field, so the keys and values it names
 * must match that neighbour.
 */
import { LIST_MODE, locatorValue } from '@velmora/core/workflow/node-form/choices/locator-value';
import type { NodeType } from '@velmora/core/workflow/node-form/node-type';
import { AI_ASSIGNMENT } from '@velmora/core/workflow/run/run-assignment';
import { choices, field, nodeType, TAKES_EXPRESSIONS, choice } from './declare-node-type';

/**
 * Serves both as the name of the node type and as the first half of the keys `tableRows.table` and
 * `tableRows.sortBy` in the site's choices. The second halves are written out there as text, so a
 * renamed field key must be changed in both places; otherwise `choicesOf` finds no entry and
 * returns an empty list.
 */
export const TABLE_ROWS = 'tableRows';
/**
 * In a node of this type, the AI answers a request in a conversation of the workflow's owner. Each Scheduled Work
 * consists of a schedule and such a node.
 */
export const AI_REPLY = 'aiReply';

/**
 * `choices` keeps the order of the keys, giving `list` first and `id` second, each paired with its
 * label.
 */
const TABLE_MODES = choices({ list: '從清單選', id: '輸入 ID' });

/**
 * One object, created at load and placed as it is in the fields of `httpRequest`, so whoever
 * changes the export changes the form of that node too. It sets no `default`, so `field` leaves
 * null.
 */
export const HEADERS = field('keyValue', 'headers', '標頭', {
  ...TAKES_EXPRESSIONS,
  n8nKeys: ['headerParameters'],
  wrapperKeys: ['parameters'],
  addLabel: '新增標頭',
});

/**
 * The order here is the order of display within the actions. `choice` picks its first key as
 * default, which decides what a new node shows: `operation` starts as `read`, matching `search`,
 * `sortBy` and `limit`; switching to `update` matches `row`, `title` and `columns`, and `create`
 * the last two. Likewise `method` starts as `GET`, which leaves `body` unmatched until `POST` is
 * picked. `sortBy` names `table` in `dependsOn` because its choices are the enabled fields of the
 * table read from `parameters.table`.
 */
export const ACTION_TYPES: NodeType[] = [
  nodeType({
    name: TABLE_ROWS,
    label: '資料表',
    description: '讀取、新增或修改資料表裡的資料。',
    group: 'action',
    icon: 'table',
    fields: [
      choice('operation', '要做什麼', { read: '取出資料', create: '新增資料', update: '修改資料' }),
      field('resourceLocator', 'table', '資料表', {
        ...TAKES_EXPRESSIONS,
        required: true,
        default: locatorValue(LIST_MODE),
        modes: TABLE_MODES,
        searchPlaceholder: '搜尋資料表',
      }),
      field('text', 'search', '標題包含', { ...TAKES_EXPRESSIONS, showWhen: { operation: 'read' } }),
      field('dynamicSelect', 'sortBy', '排序', {
        dependsOn: ['table'],
        emptyNote: '選了資料表，才有欄位可以排序。',
        showWhen: { operation: 'read' },
      }),
      field('number', 'limit', '最多幾筆', {
        ...TAKES_EXPRESSIONS,
        default: 50,
        min: 1,
        max: 1000,
        showWhen: { operation: 'read' },
      }),
      field('text', 'row', '資料的 ID', {
        ...TAKES_EXPRESSIONS,
        required: true,
        showWhen: { operation: 'update' },
      }),
      field('text', 'title', '標題', { ...TAKES_EXPRESSIONS, showWhen: { operation: ['create', 'update'] } }),
      field('resourceMapper', 'columns', '欄位', {
        ...TAKES_EXPRESSIONS,
        dependsOn: ['table'],
        modes: choices({ define: '逐欄填寫', auto: '依欄位名稱對應' }),
        showWhen: { operation: ['create', 'update'] },
      }),
    ],
  }),
  nodeType({
    name: AI_ASSIGNMENT,
    label: 'AI 委託',
    description: '把一件事交給 AI Agent，等它做完再繼續。',
    group: 'action',
    icon: 'ai',
    neverRetries: true,
    fields: [
      field('dynamicSelect', 'agent', 'AI Agent', { emptyNote: '沒有 AI Agent 開放給這個工作流。' }),
      field('textarea', 'request', '要它做的事', { ...TAKES_EXPRESSIONS, required: true, rows: 6 }),
    ],
  }),
  nodeType({
    name: AI_REPLY,
    label: 'AI 回覆',
    description: '請 AI 在一段對話裡回覆。',
    group: 'action',
    icon: 'message',
    neverRetries: true,
    fields: [
      field('dynamicSelect', 'conversation', '寫入哪段對話', {
        required: true,
        emptyNote: '工作流的擁有者還沒有 AI 對話。',
      }),
      field('textarea', 'request', '要 AI 做的事', { ...TAKES_EXPRESSIONS, required: true, rows: 6 }),
    ],
  }),
  nodeType({
    name: 'httpRequest',
    label: 'HTTP 請求',
    description: '向別的服務要資料，或把資料送過去。',
    group: 'action',
    icon: 'globe',
    fields: [
      field('notice', 'reach', '', {
        content: '練習用的網站只連到自己的書商目錄（/shop/api/books）和自己的 Webhook。',
      }),
      choice('method', '方法', { GET: 'GET', POST: 'POST' }, { anyLetterCase: true }),
      field('text', 'url', '網址', { ...TAKES_EXPRESSIONS, required: true }),
      field('credential', 'credential', '憑證'),
      HEADERS,
      field('json', 'body', '內容', { ...TAKES_EXPRESSIONS, showWhen: { method: 'POST' } }),
      field('group', 'options', '更多設定', {
        addable: true,
        addLabel: '新增設定',
        default: {},
        fields: [
          field('number', 'timeout', '最多等幾毫秒', { default: 10_000, min: 1, max: 60_000 }),
          field('boolean', 'neverError', '被拒絕也繼續', { default: true }),
        ],
      }),
    ],
  }),
  nodeType({
    name: 'sendMail',
    label: '寄信',
    description: '替每個項目寄一封信。練習用的網站只記下來，不會真的寄出。',
    group: 'action',
    icon: 'mail',
    neverRetries: true,
    fields: [
      field('credential', 'account', '寄件信箱', { required: true }),
      field('text', 'to', '收件人', { ...TAKES_EXPRESSIONS, required: true, section: '信件' }),
      field('text', 'subject', '主旨', { ...TAKES_EXPRESSIONS, section: '信件' }),
      field('textarea', 'text', '內文', { ...TAKES_EXPRESSIONS, rows: 8, section: '信件' }),
      field('boolean', 'toMembers', '也寄給專案成員', { default: false, hiddenOnPrivateWorkflow: true }),
    ],
  }),
  nodeType({
    name: 'makeFile',
    label: '製作檔案',
    description: '把所有項目放進一個檔案。',
    group: 'transform',
    icon: 'file',
    fields: [
      choice('format', '格式', { csv: 'CSV', json: 'JSON', text: '純文字', picture: 'PNG 圖片' }),
      field('text', 'fileName', '檔名', {
        ...TAKES_EXPRESSIONS,
        description: '不用加副檔名。',
        default: '清單',
      }),
      field('textarea', 'text', '內容', { ...TAKES_EXPRESSIONS, showWhen: { format: 'text' } }),
      field('text', 'fileKey', '檔案鍵', {
        default: 'data',
        fallsBackToOptions: true,
        optionsKey: 'binaryPropertyName',
      }),
    ],
  }),
];
