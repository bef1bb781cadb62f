/*
 * Fills a site with the samples that the tests expect. It stores "rota" with its grants and builds
 * its history step by step, then shares three templates in their owners' names and finally lets
 * lin adopt one. The order matters, because a record takes the text as it stands and an adoption
 * needs a shared template.
 */
import type { Seed } from '../../kit/feature';
import type { Site } from '../../kit/site';
import { sampleHistory, sampleRights, sampleTemplates, writeText, type SampleRow } from './sample-kind';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

/**
 * The given fields are spread last, so they win over the defaults.
 */
const put = (site: Site, row: Pick<SampleRow, 'id' | 'name' | 'text' | 'ownerId'> & Partial<SampleRow>) =>
  site.tables.samples.put({
    projectId: null,
    slug: null,
    isPublic: false,
    updatedAt: '2026-07-01T04:00:00Z',
    ...row,
  });

/** 林怡君's "rota" in 中庭改造, with a list and a history; three templates; and her "my-report", made from one. */
export const samplesSeed: Seed = {
  needs: ['roles'],
  plant(site) {
    put(site, {
      id: 'rota',
      name: '值班表',
      text: '第一版',
      ownerId: 'lin',
      projectId: SEEDED_PROJECTS.atrium,
    });
    sampleRights.lists.set(site, 'rota', [
      { kind: 'user', id: 'wu', words: ['view'] },
      { kind: 'role', id: 'atrium-design', words: ['edit'] },
    ]);
    // The starting record must be made before the second text is written, and each later record
    // after its own text. The times run from oldest to newest.
    sampleHistory.begin(site, 'rota', site.ago(300));
    writeText(site, 'rota', '第二版');
    sampleHistory.record(site, 'rota', { personId: 'chen' }, site.ago(200));
    writeText(site, 'rota', '第三版');
    sampleHistory.record(site, 'rota', { personId: 'lin', agentName: '排班助理' }, site.ago(100));

    for (const template of [
      { id: 'report', name: 'Weekly 週報', text: '整理一週的進度', ownerId: 'chen' },
      { id: 'stock', name: '盤點', text: '清點架上的書', ownerId: 'wu' },
      { id: 'minutes', name: '會議紀錄', text: '記下決定與待辦', ownerId: 'lin' },
    ]) {
      put(site, template);
      sampleTemplates.setShared(site, template.ownerId, template.id, true);
    }
    // The callback ignores the template's content, so "my-report" starts with a text that differs
    // from its source.
    sampleTemplates.adopt(site, 'lin', 'report', () =>
      put(site, { id: 'my-report', name: '我的週報', text: '改過的內容', ownerId: 'lin' }),
    );
  },
};
