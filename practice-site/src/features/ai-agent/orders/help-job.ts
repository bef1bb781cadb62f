import { cutText } from '@velmora/core/text/cut-text';
import { code, table } from './markdown';
import type { Job, Order } from './order';

/** Answers a message that matches no order, with the list of all orders. */
export const helpJob = (words: string, orders: readonly Order[]): Job => ({
  title: cutText(words.replace(/\s+/g, ' '), 20, '…') || '附件',
  async run(work) {
    await work.think('這句話不是我認得的指令。\n把會做的事列出來。');
    await work.say('這句話我沒有腳本。我會做的是這些：');
    await work.say(
      table(
        ['你可以說', '我會'],
        orders.map(({ example, does }) => [code(example), does]),
      ),
    );
  },
});
