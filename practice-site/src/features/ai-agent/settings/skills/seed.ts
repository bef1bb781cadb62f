/*
 * Plants three skills: one in a project with extra rights and a history, a private one with the
 * same key, and a private one shared as a template. `put` stores each row with its starting
 * rights, and the further steps build on that.
 */
import type { Seed } from '../../../../kit/feature';
import type { Site } from '../../../../kit/site';
import type { Belonging } from '../../../../shared/permission/grantees';
import { SEEDED_SKILLS } from './seeded-skills';
import { skillHistory, skillRights, skillTemplates, writeSkill, type SkillWords } from './skill-kind';
import { SEEDED_PROJECTS } from '../../../people/seeded-projects';

const { quote, privateQuote, minutes } = SEEDED_SKILLS;

export const agentSkillsSeed: Seed = {
  plant(site) {
    const quoteWords = {
      label: '估價單',
      description: '把尺寸和建材排成一張估價單。',
      prompt: '列出品項、數量和單價。',
    };
    put(site, quote, 'quote', { ownerId: 'lin', projectId: SEEDED_PROJECTS.atrium }, quoteWords);
    // Sets the list again after `put`. The starting entries are spread in once more, so that the
    // two people are added to them.
    skillRights.lists.set(site, quote, [
      ...skillRights.lists.starting(site, { ownerId: 'lin', projectId: SEEDED_PROJECTS.atrium }),
      { kind: 'user', id: 'chen', words: ['edit'] },
      { kind: 'user', id: 'wu', words: ['view'] },
    ]);
    // `begin` stands before the write and `record` after it, so the history opens with the
    // one-line prompt and then records the one with the tax.
    skillHistory.begin(site, quote, site.ago(300));
    // `writeSkill` takes the full set of words, so the label and description are passed again
    // although only the prompt differs.
    writeSkill(site, quote, { ...quoteWords, prompt: '列出品項、數量和單價。\n最後加上 5% 的營業稅。' });
    skillHistory.record(site, quote, { personId: 'chen' }, site.ago(120));

    // The key `quote` may appear twice because this skill is private and the other lies in a
    // project.
    put(
      site,
      privateQuote,
      'quote',
      { ownerId: 'lin', projectId: null },
      {
        label: '粗估',
        description: '只抓一個大概的總價。',
        prompt: '用每坪的行情估一個範圍，不要列明細。',
      },
    );
    put(
      site,
      minutes,
      'minutes',
      { ownerId: 'chen', projectId: null },
      {
        label: '會議紀錄',
        description: '把談話整理成決議和待辦。',
        prompt: '先寫決議，再寫待辦；每一項待辦都要有負責的人和日期。',
      },
    );
    skillTemplates.setShared(site, 'chen', minutes, true);
  },
};

/**
 * Writes to the table without the checks of the create route, so the key and words given here must
 * already keep those rules, such as a key that is free in its place.
 */
function put(site: Site, id: string, key: string, belonging: Belonging, words: SkillWords): void {
  site.tables.agentSkills.put({
    ...belonging,
    id,
    key,
    words,
    updatedAt: '2026-07-01T04:00:00Z',
    trashed: false,
  });
  skillRights.lists.set(site, id, skillRights.lists.starting(site, belonging));
}
