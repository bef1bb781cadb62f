import type { OfferedAgent } from '@velmora/core/conversation/chat-config';

/** Each Starter Prompt is an order that the agent knows. */
export const SEEDED_AGENTS = {
  guide: {
    id: 'a9e70000-0000-4000-8000-000000000001',
    name: '導覽員',
    description: '示範回覆、任務和排程工作長什麼樣子。',
    tag: '中庭改造',
    starterPrompts: [
      '示範一則完整的回覆',
      '示範一個任務',
      '記住：我喜歡簡短的回答',
      '排程：每天 09:00 提醒我看今天的工作',
    ],
  },
  files: {
    id: 'a9e70000-0000-4000-8000-000000000002',
    name: '檔案小幫手',
    description: '在你電腦的資料夾裡找檔案、改檔案、執行指令。',
    tag: '中庭改造',
    starterPrompts: [
      '列出檔案',
      '讀取 README.md',
      '搜尋 TODO',
      '把 README.md 裡的「TODO」改成「完成」',
      '執行 ls',
      '錄製螢幕 5 秒',
    ],
  },
  browser: {
    id: 'a9e70000-0000-4000-8000-000000000003',
    name: '網頁研究員',
    description: '用內建瀏覽器開啟網頁，讀給你聽。',
    tag: '港邊書店',
    allowsCoding: false,
    starterPrompts: ['開啟網頁', '讓我接手瀏覽器'],
  },
} satisfies Record<string, OfferedAgent>;
