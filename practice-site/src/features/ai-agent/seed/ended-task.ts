/*
 * Plants a task that has already ended, with its conversation, goals, subtasks, outputs, notes,
 * earlier summary and a search charge. The conversation comes first, because the summary later
 * points to one of its saved messages. Goals are added before subtasks and outputs, which refer to
 * them by the returned ids.
 */
import { POINT_PRICES } from '../../../shared/points/point-prices';
import type { Site } from '../../../kit/site';
import { saveEarlierSummary } from '../conversations/earlier-summary';
import { chargeConversation } from '../conversations/point-usage';
import { messagesOf } from '../conversations/records';
import { table } from '../orders/markdown';
import { taskBoardOf, type SubtaskPlan } from '../work/task-board';
import { plantConversation } from './plant-conversation';
import { SEEDED_AI } from './seeded-conversations';

/**
 * The task ended 300 minutes ago. Other times count back from there, so `AGO + 40` is 340 minutes
 * ago.
 */
const AGO = 60 * 5;

/**
 * The advice must agree with the table: 168,000 is about 10.5% more than 152,000, hence 貴一成.
 */
const COMPARISON = `# 木作報價比較

${table(
  ['廠商', '報價', '工期', '保固'],
  [
    ['大山木作', '168,000 元', '三週', '兩年'],
    ['林記工坊', '152,000 元', '五週', '一年'],
  ],
)}

## 建議

選**大山木作**。貴一成，但來得及在雨季前完工，保固也多一年。`;

export function plantEndedTask(site: Site): void {
  const id = SEEDED_AI.task;
  plantConversation(
    site,
    { id, title: '比較木作的報價', mode: 'task', model: 'practice-deep', thinking_level: 'high' },
    [
      { ago: AGO + 40, asks: '幫我比較中庭木平台的幾家報價，雨季前要完工。', assetIds: ['asset-quote'] },
      { ago: AGO + 39, says: '好，我先收齊報價，再整理成一份比較。' },
      { ago: AGO + 22, says: '第三家「海線木業」的網站打不開，先不列入。要我再找一家嗎？' },
      { ago: AGO + 15, asks: '不用，兩家就夠了。' },
      {
        ago: AGO,
        says: '比較完了，建議選**大山木作**：貴一成，但來得及在雨季前完工。\n\n完整的比較放在「產出」裡。',
      },
    ],
  );

  const board = taskBoardOf(site, id);
  const [collect, compare, another] = ['收齊報價', '寫出比較與建議', '再找一家廠商'].map((title) =>
    board.addGoal(title),
  );
  board.endGoal(collect!);
  board.endGoal(compare!);
  board.endGoal(another!, 'dropped');

  // `startedAgo` is in minutes and `seconds` in seconds, hence the division by 60. The writing
  // subtask, with 12 and 372, starts 312 minutes ago and ends 6.2 minutes later, 305.8 minutes
  // ago, which is still before the closing message at 300.
  const ended = (plan: SubtaskPlan, startedAgo: number, seconds: number, state = 'done') =>
    site.tables.ai_task_subtasks.patch(board.plan(plan), {
      state,
      started_at: site.ago(AGO + startedAgo),
      ended_at: site.ago(AGO + startedAgo - seconds / 60),
      worked_seconds: seconds,
    });
  const research = { goalId: collect, workKind: 'research', specialist: '採購專員' };
  ended({ goalId: collect, workKind: 'research', title: '讀大山木作的報價單' }, 38, 48);
  ended({ ...research, title: '查林記工坊的報價' }, 37, 214);
  ended({ ...research, title: '查海線木業的報價' }, 30, 95, 'failed');
  ended({ goalId: compare, workKind: 'writing', title: '整理比較表' }, 12, 372);

  board.addWriting({ goalId: compare, title: '木作報價比較', content: COMPARISON });
  board.addThing({ goalId: collect, title: '木作報價單.pdf', type: 'asset', id: 'asset-quote' });
  board.addThing({ goalId: compare, title: '完工後的視野', type: 'asset', id: 'asset-dawn' });
  board.note('constraint', '五月的雨季之前要完工。');
  board.note('fact', '木平台約 18 坪，使用戶外防腐材。');
  board.note('decision', '只比較大山木作和林記工坊。');
  board.note('reference', '大山木作的報價單，有效期限到月底。');

  const summary = '要比較中庭木平台的報價，條件是雨季前完工。\n海線木業的網站打不開，沒有列入。';
  // Index 2 is the third message, which reports that one supplier's site is down. The summary
  // tells the story up to there, so a line inserted earlier in the conversation would require a
  // new index.
  saveEarlierSummary(site, id, summary, messagesOf(site.tables, id)[2]);
  // This comes on top of the charges for the replies. Its time falls within the second research
  // subtask, which runs from 37 to about 33.4 minutes before the end.
  chargeConversation(site, id, {
    kindLabel: '網路搜尋',
    charge: POINT_PRICES.webSearch,
    openedAt: site.ago(AGO + 36),
  });
}
