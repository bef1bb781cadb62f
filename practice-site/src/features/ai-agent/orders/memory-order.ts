import type { MemoryChange } from '@velmora/core/ai-agent/reply/memory-changes';
import { matching, type Order } from './order';

export const memoryOrder: Order = {
  example: '記住：我喜歡簡短的回答',
  does: '把一句話寫進記憶',
  read: matching(/^記住[\s:：]+(.+)$/s, (text) => ({
    title: '更新記憶',
    async run(work) {
      const { site, personId } = work;
      const facts = site.tables.memoryFacts;
      const number = Math.max(0, ...facts.where({ personId }).map((fact) => fact.number)) + 1;
      facts.add({ personId, number, text, createdAt: site.time(), updatedAt: site.time() });
      work.reply().addMetadata({ memory_changes: [{ kind: 'added', number, text } satisfies MemoryChange] });
      await work.say('好，我記住了。');
    },
  })),
};
