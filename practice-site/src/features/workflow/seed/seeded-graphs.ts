/*
 * Holds four workflow graphs as constants, which the workflow seed stores in the rows of its
 * workflows. Three are built with `node` and `to`, which give ids, grid positions and connection
 * ends one form; the last is a literal, cast to the graph type so that it keeps its irregular
 * shape. Connections are keyed by the names of nodes, and expressions like `$('取資料')` use names
 * too. Renaming a node therefore means changing its key, the ends that lead to it and the texts
 * that mention it.
 */
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { locatorValue } from '@velmora/core/workflow/node-form/choices/locator-value';
import { SEEDED_CREDENTIALS } from '../../credentials/seeded-credentials';
import { SEEDED_TABLES } from '../../custom-data/seed/seeded-tables';
import { node, to } from './graph-parts';

/**
 * Only `${` interpolates in a template literal, so `{{ $('取資料')` stays in the text as written. The
 * line breaks are part of the mail. The expressions fetch the item from 取資料 by name, so they break
 * if that node gets another name.
 */
const MAIL_TEXT = `={{ $('取資料').item.json.標題 }} 快賣完了。

編號：{{ $('取資料').item.json.id }}
這封信寫的是 取資料 的結果。`;

/**
 * The place of a `to` in `main` is the number of the output: 金額很大嗎 leads from output 0 to 寄信 and
 * from output 1 to 做成清單, and swapping them swaps the branches. 開始 must stay the first node,
 * because the seeded earlier runs start at `nodes[0]`. Half rows put the branches on both sides of
 * the line: 寄信 at row -0.5 gets the position [672, -80], 做成清單 gets [672, 80].
 */
export const ORDERS_GRAPH: WorkflowGraph = {
  nodes: [
    node('開始', 'manualTrigger', [0, 0]),
    node('網站來的訂單', 'webhookTrigger', [0, 1], {
      method: 'POST',
      path: 'orders',
      respond: 'immediately',
    }),
    node('取資料', 'tableRows', [1, 0], {
      operation: 'read',
      table: locatorValue('list', SEEDED_TABLES.books),
      limit: 20,
    }),
    node('金額很大嗎', 'if', [2, 0], { value: '={{ $json.定價 }}', operator: 'greater', other: '400' }),
    node('寄信', 'sendMail', [3, -0.5], {
      account: SEEDED_CREDENTIALS.mail,
      to: 'manager@harbour.example',
      subject: "={{ $('取資料').item.json.id }}",
      text: MAIL_TEXT,
    }),
    node('做成清單', 'makeFile', [3, 0.5], {
      format: 'csv',
      fileName: '={{ $vars.shopName }}的書單',
      fileKey: 'data',
    }),
    node('說明', 'stickyNote', [1, 1.5], {
      content: '## 每天早上\n店員按 **執行**，貴的書會先寄信給店長。',
      width: 288,
      height: 144,
    }),
  ],
  connections: {
    開始: { main: [to('取資料')] },
    網站來的訂單: { main: [to('取資料')] },
    取資料: { main: [to('金額很大嗎')] },
    金額很大嗎: { main: [to('寄信'), to('做成清單')] },
  },
};

/**
 * Here 開始 has one output with two ends, so both code nodes follow it, unlike the two outputs of an
 * `if`. 新書 enters 合在一起 at input 0 and 售價 at input 1, which `numberInputs: 2` has to cover. Paired
 * by position, 潮間帶 goes with 420 and 環島慢車 with 360, so the first 說明 reads 《潮間帶》，420 元.
 */
export const NEW_BOOKS_GRAPH: WorkflowGraph = {
  nodes: [
    node('開始', 'manualTrigger', [0, 0]),
    node('新書', 'code', [1, -0.5], { code: "return [{ 書名: '潮間帶' }, { 書名: '環島慢車' }];" }),
    node('售價', 'code', [1, 0.5], { code: 'return [{ 售價: 420 }, { 售價: 360 }];' }),
    node('合在一起', 'merge', [2, 0], { mode: 'byPosition', numberInputs: 2 }),
    node('寫上架說明', 'setFields', [3, 0], {
      fields: [{ name: '說明', value: '=《{{ $json.書名 }}》，{{ $json.售價 }} 元' }],
      keepOthers: true,
    }),
    node('請助理整理', 'aiAssignment', [4, 0], { request: '示範一個任務' }),
  ],
  connections: {
    開始: { main: [to('新書', '售價')] },
    新書: { main: [to('合在一起')] },
    售價: { main: [to(['合在一起', 1])] },
    合在一起: { main: [to('寫上架說明')] },
    寫上架說明: { main: [to('請助理整理')] },
  },
};

/**
 * The weekday is a string, the form to which `scheduleIn` also turns picked weekdays. The seed
 * leaves this workflow switched off, so its schedule is not planned.
 */
export const NEWSLETTER_GRAPH: WorkflowGraph = {
  nodes: [
    node('每週五', 'scheduleTrigger', [0, 0], { mode: 'weekly', weekdays: ['5'], atHour: 17, atMinute: 30 }),
    node('寫內容', 'setFields', [1, 0], {
      fields: [{ name: '標題', value: '七月的新書' }],
      keepOthers: false,
    }),
    node('傳真給讀者', 'fax', [2, 0], { 號碼: '02-2345-6789', 份數: 3 }),
  ],
  connections: { 每週五: { main: [to('寫內容')] }, 寫內容: { main: [to('傳真給讀者')] } },
};

/**
 * A graph that somebody typed into a file: with positions off the grid, values where other programs keep them, and
 * unknown keys at every level.
 */
export const BY_HAND_GRAPH = {
  meta: { author: '林怡君', from: 'notes.txt' },
  nodes: [
    { id: 'a', name: '收到客訴', type: 'manualTrigger', position: [10, 20], webhookId: 'f3a1' },
    {
      name: '只留退款',
      id: 'b',
      type: 'filter',
      typeVersion: 2.1,
      position: [330, 25],
      parameters: {
        conditions: {
          combinator: 'or',
          options: { caseSensitive: false },
          conditions: [
            {
              id: 'a1',
              leftValue: '={{ $json.內容 }}',
              operator: { type: 'string', operation: 'contains' },
              rightValue: '退款',
            },
          ],
        },
        looseMatch: true,
      },
      color: '#f90',
    },
    {
      name: 'constructor',
      id: 'c',
      type: 'setFields',
      position: [650, -70.5],
      notes: '名字就是這樣',
      tags: ['客服'],
      parameters: {
        assignments: { assignments: [{ id: 'x', name: '急件', value: 'true', type: 'boolean' }], note: 1 },
      },
    },
    {
      name: '__proto__',
      id: 'p',
      type: 'code',
      position: [970, 130],
      disabled: 'false',
      parameters: { jsCode: 'return $input.all();', mode: 'runOnceForAllItems' },
    },
    { id: 'e', name: '沒有設定', type: 'setFields', position: [970, -70], parameters: null },
  ],
  connections: {
    收到客訴: { main: [[{ node: '只留退款', type: 'main', index: 0, label: '全部' }]], notes: '以後再接' },
    只留退款: { main: [[{ node: 'constructor', type: 'main', index: 0 }]] },
    constructor: {
      main: [
        [
          { node: '__proto__', type: 'main', index: 0 },
          { node: '沒有設定', type: 'main', index: 0 },
        ],
      ],
    },
    已刪掉的節點: { main: [[{ node: '只留退款', type: 'main', index: 0 }]] },
  },
  pinData: { 收到客訴: [{ json: { 內容: '書有破損，想要退款' } }, { json: { 內容: '請問幾點開門？' } }] },
  settings: { executionOrder: 'v1' },
} as unknown as WorkflowGraph;
