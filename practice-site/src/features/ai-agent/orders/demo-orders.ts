/*
 * Holds sample orders whose replies are made of fixed text: a full one with thinking, tools, a
 * table and code, a long one that is written slowly, and one that fails midway. The table, the
 * total and the code block all draw on the same list of plants, so a change there keeps them in
 * agreement. The tools just pause and return prepared values, though the price lookup does charge
 * points to the conversation.
 */
import { POINT_PRICES } from '../../../shared/points/point-prices';
import { chargeConversation } from '../conversations/point-usage';
import { JobFailure } from '../work/job-failure';
import { codeBlock, table } from './markdown';
import { matching, type Order } from './order';

export const PLANTS = [
  { name: '桂花', light: '半日照', count: 4, price: 850 },
  { name: '山蘇', light: '耐陰', count: 12, price: 180 },
  { name: '七里香', light: '全日照', count: 8, price: 260 },
];

/**
 * `Object.values` returns the values in the order in which the keys are written, so the keys of
 * each plant must stay in the order of the headings: name, light, count, price.
 */
export const PLANT_TABLE = table(
  ['植物', '日照', '數量', '單價'],
  PLANTS.map((plant) => Object.values(plant).map(String)),
);

/**
 * 4 × 850 + 12 × 180 + 8 × 260 = 3400 + 2160 + 2080 = 7640.
 */
const TOTAL = PLANTS.reduce((sum, { count, price }) => sum + count * price, 0);

/**
 * The comment in the last line is filled in from `TOTAL`, so the sample ends with `// 7640` and
 * follows any change to the plants.
 */
const TOTAL_CODE = `let total = 0;
for (const { count, price } of plants) total += count * price;
console.log(total); // ${TOTAL}`;

const LONG_SECTIONS = ['量測', '排水', '鋪面', '植栽', '照明', '座椅', '灌溉', '驗收'];

/** Orders that only show what a reply can look like. */
export const demoOrders: Order[] = [
  {
    example: '示範一則完整的回覆',
    does: '思考、呼叫工具，再用表格和程式碼回答',
    skill: { key: 'demo', label: '示範回覆' },
    read: matching(/^示範(?:一則)?(?:完整的)?(?:回覆)?。?$/, () => ({
      title: '中庭植栽的預算',
      async run(work) {
        await work.think('要示範的話，就拿中庭的植栽預算當例子。\n先查單價，再算總額。');
        await work.say('我用**中庭的植栽預算**當例子，先查一下資料。');
        await work.useTool(
          { name: 'look_up_prices', label: '查詢價目', subject: '植栽', arguments: { category: '植栽' } },
          async () => {
            await work.pause(700);
            // Comes after the pause, so if the pause throws, nothing is charged.
            chargeConversation(work.site, work.conversationId, {
              kindLabel: '查詢價目',
              charge: POINT_PRICES.priceLookup,
            });
            return { outcome: 'done', result: { plants: PLANTS } };
          },
        );
        await work.useTool(
          { name: 'calculate', label: '計算', subject: '總額', arguments: { sum: 'count × price' } },
          async () => {
            await work.pause(400);
            return { outcome: 'done', result: { total: TOTAL } };
          },
        );
        await work.say(
          `### 植栽預算\n\n${PLANT_TABLE}\n\n合計 **${TOTAL.toLocaleString('zh-TW')} 元**，算法是：`,
        );
        await work.say(codeBlock(TOTAL_CODE, 'js'));
        await work.say('- 山蘇放在北側的陰影處\n- 桂花靠近座椅，秋天聞得到香味');
      },
    })),
  },
  {
    example: '示範一則很長的回覆',
    does: '慢慢寫上半分鐘，可以試試「中止回覆」',
    skill: { key: 'long', label: '很長的回覆' },
    read: matching(/^示範(?:一則)?很?長的?回覆。?$/, () => ({
      title: '中庭改造的施工順序',
      async run(work) {
        // The pauses alone take 8 × 2.5 = 20 seconds, and writing the text adds to that.
        for (const [at, section] of LONG_SECTIONS.entries()) {
          await work.say(`### ${at + 1}. ${section}`);
          await work.say(
            `${section}開始之前，先和師傅對過圖面與現場，把尺寸、材料和進場的日期記下來。做到一半時拍照留存，有出入就當天提出，不要等到完工才發現。做完之後請使用的人實際走一遍，確認沒有問題，再進行下一項。`,
          );
          await work.pause(2500);
        }
      },
    })),
  },
  {
    example: '示範失敗',
    does: '寫到一半就出錯',
    read: matching(/^示範(?:一則)?失敗(?:的回覆)?。?$/, () => ({
      title: '示範失敗',
      async run(work) {
        await work.say('我先寫幾個字，然後就會出錯……');
        await work.pause(800);
        // Thrown after a sentence has been said, so that the reply fails with text already in it.
        throw new JobFailure('模型暫時沒有回應，請稍後再試。');
      },
    })),
  },
];
