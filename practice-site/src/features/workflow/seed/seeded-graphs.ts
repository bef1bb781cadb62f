import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { node, to } from './graph-parts';

const ORDERS = `return [
  { 單號: 'A-1042', 客人: '陳小姐', 金額: 1280, 書: ['潮間帶', '燈塔管理員'] },
  { 單號: 'A-1043', 客人: '王先生', 金額: 320, 書: ['環島慢車'] },
  { 單號: 'A-1044', 客人: '港邊國小', 金額: 5600, 書: ['給孩子的地圖'] },
];`;

export const ORDERS_GRAPH: WorkflowGraph = {
  nodes: [
    node('開始', 'manualTrigger', [0, 0]),
    node('取訂單', 'code', [1, 0], { code: ORDERS }),
    node('金額很大嗎', 'if', [2, 0], { value: '={{ $json.金額 }}', operator: 'greater', other: '1000' }),
    node('通知店長', 'setFields', [3, -0.5], {
      fields: [{ name: '訊息', value: '={{ $json.客人 }} 訂了 {{ $json.金額 }} 元' }],
      keepOthers: true,
    }),
    node('一般訂單', 'setFields', [3, 0.5], {
      fields: [{ name: '處理方式', value: '隔天寄出' }],
      keepOthers: true,
    }),
    node('說明', 'stickyNote', [0, 1], {
      content: '## 每天早上\n店員按 **執行**，大筆的訂單會先給店長看。',
      width: 288,
      height: 144,
    }),
  ],
  connections: {
    開始: { main: [to('取訂單')] },
    取訂單: { main: [to('金額很大嗎')] },
    金額很大嗎: { main: [to('通知店長'), to('一般訂單')] },
  },
};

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
  ],
  connections: {
    開始: { main: [to('新書', '售價')] },
    新書: { main: [to('合在一起')] },
    售價: { main: [to(['合在一起', 1])] },
    合在一起: { main: [to('寫上架說明')] },
  },
};

export const NEWSLETTER_GRAPH: WorkflowGraph = {
  nodes: [
    node('開始', 'manualTrigger', [0, 0]),
    node('寫內容', 'setFields', [1, 0], {
      fields: [{ name: '標題', value: '七月的新書' }],
      keepOthers: false,
    }),
    node('寄給讀者', 'fax', [2, 0], { 號碼: '02-2345-6789', 份數: 3 }),
  ],
  connections: { 開始: { main: [to('寫內容')] }, 寫內容: { main: [to('寄給讀者')] } },
};

/** As somebody typed it into a file: missing ids, numbers as text, and keys of other programs at every level. */
export const BY_HAND_GRAPH = {
  meta: { author: '林怡君', from: 'notes.txt' },
  nodes: [
    { name: '收到客訴', type: 'manualTrigger', position: [10, 20], webhookId: 'f3a1' },
    {
      name: '急不急',
      id: 7,
      type: 'if',
      typeVersion: 2.1,
      position: [330, 25],
      parameters: { value: '={{ $json.內容 }}', operator: 'contains', other: '退款', looseMatch: true },
      color: '#f90',
    },
    {
      name: 'constructor',
      id: 'c',
      type: 'setFields',
      position: [650, -70.5],
      notes: '名字就是這樣',
      tags: ['客服'],
    },
    { name: '__proto__', id: 'p', type: 'setFields', position: [650, 130], parameters: null },
  ],
  connections: {
    收到客訴: { main: [[{ node: '急不急', type: 'main', index: '0', label: '全部' }]], notes: '以後再接' },
    急不急: {
      main: [[{ node: 'constructor', type: 'main', index: 0 }], [{ node: '__proto__', type: 'main' }]],
    },
    已刪掉的節點: { main: [[{ node: '急不急', type: 'main', index: 0 }]] },
  },
  pinData: { 收到客訴: [{ json: { 內容: '書有破損，想要退款' } }, { json: { 內容: '請問幾點開門？' } }] },
  settings: { executionOrder: 'v1' },
} as unknown as WorkflowGraph;
