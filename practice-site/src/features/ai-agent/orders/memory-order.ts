/*
 * Turns a message that starts with 記住 into a job that stores the rest as a fact, unless the
 * person's memory setting is off or the fact is refused.
 */
import type { MemoryChange } from '@velmora/core/ai-agent/reply/memory-changes';
import { addFact, refusalOfFact } from '../../settings/memory';
import { settingsOf } from '../../settings/rows';
import { matching, type Order } from './order';

export const memoryOrder: Order = {
  example: '記住：我喜歡簡短的回答',
  does: '把一句話寫進記憶',
  read: matching(/^記住[\s:：]+(.+)$/s, (text) => ({
    title: '更新記憶',
    async run(work) {
      const { site, personId } = work;
      if (!settingsOf(site.tables, personId).usesMemory)
        return work.say('「使用記憶」已關閉，所以我沒有記下來。');
      const refused = refusalOfFact(site.tables, personId, text);
      if (refused) return work.say(refused);
      const { number } = addFact(site, personId, text);
      // Comes after `addFact`, because the metadata needs the number that it gives the new fact.
      work.reply().addMetadata({ memory_changes: [{ kind: 'added', number, text } satisfies MemoryChange] });
      await work.say('好，我記住了。');
    },
  })),
};
