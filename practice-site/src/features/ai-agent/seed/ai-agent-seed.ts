/*
 * Fills the practice site with five conversations of one person. The plant step writes a budget
 * chat, an ended task, reminders, a poster chat and an archived chat, and they all go through
 * plantConversation, which saves the messages and charges the replies. Ages are minutes before
 * now, so the history stays equally old whenever the site starts. Agents and assets must exist
 * first, because the budget chat names a seeded agent and other messages attach seeded assets.
 */
import type { Seed } from '../../../kit/feature';
import type { Site } from '../../../kit/site';
import { createScheduledWork } from '../../scheduled-work/scheduled-work';
import { SEEDED_AGENTS } from '../agent-directory/seeded-agents';
import { PLANT_TABLE, PLANTS } from '../orders/demo-orders';
import { codeBlock } from '../orders/markdown';
import { plantEndedTask } from './ended-task';
import { plantConversation, SEEDED_PERSON } from './plant-conversation';
import { SEEDED_AI } from './seeded-conversations';

const DAY = 60 * 24;

/** Some weeks of somebody's work with the agent. */
export const aiAgentSeed: Seed = {
  needs: ['agents', 'assets'],
  plant(site) {
    plantBudget(site);
    plantEndedTask(site);
    plantReminders(site);
    plantPoster(site);
    plantConversation(site, { id: SEEDED_AI.archived, title: '尾牙的邀請函', is_archived: 1 }, [
      { ago: 20 * DAY, asks: '幫我寫一句尾牙的邀請。' },
      { ago: 20 * DAY - 1, says: '一年辛苦了，週五晚上七點，我們在港邊等你一起吃頓飯。' },
    ]);
  },
};

/**
 * The total in the reply is plain text, while the table and the tool result come from the demo
 * orders. If the plants change, 7,640 must be changed by hand, and so must the formula's C2:C4,
 * which covers three rows.
 */
function plantBudget(site: Site): void {
  const row = {
    id: SEEDED_AI.budget,
    title: '植栽要花多少錢',
    custom_agent_id: SEEDED_AGENTS.guide.id,
    is_starred: 1,
  };
  plantConversation(site, row, [
    { ago: DAY + 10, asks: '中庭要種桂花、山蘇和七里香，大概要花多少錢？' },
    {
      ago: DAY + 9,
      says: [
        { type: 'thinking', text: '三種植物的單價都要先查。\n查到之後乘上數量。' },
        {
          type: 'tool',
          position: 1,
          name: 'look_up_prices',
          label: '查詢價目',
          subject: '植栽',
          status: 'done',
          arguments: JSON.stringify({ category: '植栽' }),
          result: JSON.stringify({ plants: PLANTS }),
        },
        { type: 'text', text: `照圖上的數量，合計是 **7,640 元**，不含運費。\n\n${PLANT_TABLE}` },
      ],
    },
    { ago: DAY + 4, asks: '給我一條可以貼進試算表的公式。' },
    { ago: DAY + 3, says: `數量在 C 欄、單價在 D 欄的話：\n\n${codeBlock('=SUMPRODUCT(C2:C4, D2:D4)')}` },
  ]);
}

function plantReminders(site: Site): void {
  const work = { id: SEEDED_AI.scheduledWork, name: '週會前的提醒', request: '提醒我整理這週的工地照片' };
  // Both reminders carry this link to the Scheduled Work. Its `workflow_id` has to equal the id
  // passed to createScheduledWork below.
  const metadata = { scheduled_work: { workflow_id: work.id, name: work.name, request: work.request } };
  plantConversation(site, { id: SEEDED_AI.reminders, title: '每週的提醒', unread_count: 1 }, [
    { ago: 6 * DAY, asks: '每週一和週四早上九點半，提醒我整理這週的工地照片。' },
    { ago: 6 * DAY - 1, says: '排好了。到時候我會寫在這段對話裡。' },
    { ago: 3 * DAY, says: '提醒你：整理這週的工地照片', metadata },
    { ago: 95, says: '提醒你：整理這週的工地照片', metadata },
  ]);
  // Weekdays 1 and 4 at 9:30 repeat what the first message asks for: Monday and Thursday, half
  // past nine.
  createScheduledWork(site, SEEDED_PERSON, {
    ...work,
    conversationId: SEEDED_AI.reminders,
    schedule: { mode: 'weekly', weekdays: ['1', '4'], atHour: 9, atMinute: 30 },
    timeZone: 'Asia/Taipei',
  });
}

/**
 * The same fact goes into the memory table and into the metadata of the last reply. Both use an
 * age of two days, so the memory is dated with the reply that reports it.
 */
function plantPoster(site: Site): void {
  const fact = { number: 1, text: '港邊書店的文案不用驚嘆號。' };
  const createdAt = site.ago(2 * DAY);
  site.tables.memoryFacts.add({ ...fact, personId: SEEDED_PERSON, createdAt, updatedAt: createdAt });
  plantConversation(site, { id: SEEDED_AI.poster, title: '讀書會海報的標語' }, [
    { ago: 2 * DAY + 6, asks: '用這張圖做讀書會的海報，幫我想三句標語。', assetIds: ['asset-dusk'] },
    {
      ago: 2 * DAY + 5,
      says: '1. 天暗下來之前，再讀一頁！\n2. 海在窗外，書在手上！\n3. 週六，到港邊來讀散文！',
    },
    { ago: 2 * DAY + 1, asks: '第二句好。以後書店的文案都不要用驚嘆號。' },
    {
      ago: 2 * DAY,
      says: '記住了。那就用這句：\n\n> 海在窗外，書在手上。',
      metadata: { memory_changes: [{ kind: 'added', ...fact }] },
    },
  ]);
}
