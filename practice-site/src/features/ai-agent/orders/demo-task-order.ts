/*
 * Plays a sample task with fixed content: two goals, four subtasks, some notes and two results.
 * The goals are added first because each subtask refers to its goal by id, and a goal is ended
 * only after its subtasks were carried out. The research subtasks run side by side; writing and
 * drawing follow one after the other.
 */
import { landscapePng } from '../../asset/sample-files';
import { PLANT_TABLE } from './demo-orders';
import { matching, type Order } from './order';
import type { Work } from '../work/work';

export const PROPOSAL = `# 中庭植栽提案

中庭上午有三小時的直射日照，北側整天都在陰影裡。

${PLANT_TABLE}

## 下一步

1. 向苗圃確認現貨
2. 排水完工之後再進場`;

export const demoTaskOrder: Order = {
  example: '示範一個任務',
  does: '訂目標、分子任務，一邊做一邊留下產出',
  skill: { key: 'task', label: '示範任務' },
  read: matching(/^示範(?:一個)?任務。?$/, () => ({ title: '中庭植栽提案', needsTask: true, run })),
};

async function run(work: Work): Promise<void> {
  const { board, site, personId } = work;
  const survey = board.addGoal('了解現場與行情');
  const proposal = board.addGoal('寫出植栽提案');
  const research = { goalId: survey, workKind: 'research' };
  const light = board.plan({ ...research, title: '整理日照紀錄' });
  const prices = board.plan({ ...research, title: '比較三家苗圃的報價', specialist: '採購專員' });
  const writing = board.plan({ goalId: proposal, workKind: 'writing', title: '撰寫提案' });
  const sketch = board.plan({ goalId: proposal, title: '畫一張示意圖', specialist: '繪圖師' });
  board.note('constraint', '預算不超過一萬元。');
  // The sentence states two goals and four subtasks, so it must change together with the plan
  // above.
  await work.say('我把工作分成兩個目標、四個子任務，進度在「對話資訊」裡看得到。');

  // Run together, these take about 7 seconds instead of 11, and the note on sunlight comes before
  // those on prices. If either one rejects, `Promise.all` rejects too and the goal below is not
  // ended.
  await Promise.all([
    work.carryOut(light, async (step) => {
      await step.pause(4000);
      board.note('fact', '中庭上午有三小時的直射日照，北側整天都在陰影裡。');
    }),
    work.carryOut(prices, async (step) => {
      await step.pause(7000);
      board.note('reference', '青田苗圃、南港園藝、山腳花市的秋季價目表。');
      board.note('decision', '向青田苗圃採購，含運費最便宜。');
    }),
  ]);
  board.endGoal(survey);

  await work.carryOut(writing, async (step) => {
    await step.pause(5000);
    board.addWriting({ goalId: proposal, title: '中庭植栽提案', content: PROPOSAL });
  });
  await work.carryOut(sketch, async (step) => {
    await step.pause(3000);
    const content = landscapePng([190, 220, 210], [46, 104, 72], 3);
    // The picture must be made first, since the board's entry refers to it only by its id.
    const { id } = site.services.assets.make({ ownerId: personId, name: '植栽示意圖.png', content });
    board.addThing({ goalId: proposal, title: '植栽示意圖', type: 'asset', id });
  });
  board.endGoal(proposal);
  await work.say('做完了。**中庭植栽提案**和示意圖都放在「產出」裡。');
}
