import type { Page } from 'playwright-core';
import type { SiteData } from '../../../../practice-site/src/kit/feature';
import { startPracticeSite, type PracticeSite } from '../../../../practice-site/src/practice-site';
import type { DatabasePage } from './database-page';
import type { Device } from './database-windows';

declare const databasePage: DatabasePage;

export const TIME = '2026-07-15T02:00:00.000Z';

/** A site on which 林 and 吳 have one chat each, with one message. */
export function startSiteWithChats(): Promise<PracticeSite> {
  const participant = (conversation: string, person: string) => ({
    id: `${conversation}-${person}`,
    conversation_id: conversation,
    participant_type: 'App\\User\\User',
    participant_id: person,
  });
  const data: SiteData = {
    chat_conversations: [
      { id: 'c1', type: 'internal', title: '木作' },
      { id: 'c2', type: 'internal', title: '書店' },
    ],
    chat_conversation_participants: [participant('c1', 'lin'), participant('c2', 'wu')],
    chat_messages: [
      { id: 'm1', conversation_id: 'c1', content: '早安', created_at: TIME },
      { id: 'm2', conversation_id: 'c2', content: '午安', created_at: TIME },
    ],
    document_pages: [
      { id: 'd1', root_id: 'd1', share_root_id: 'd1', title: '估價', owner_id: 'lin', user_id: 'lin' },
    ],
  };
  return startPracticeSite({ data });
}

/** Opens a window of a person who is signed in on the site. */
export const openWindow = (site: PracticeSite, device: Device, person: string): Promise<Page> =>
  device.open({ site: site.address, person, token: site.tokens.signIn(person).access_token });

/** Opens a window that syncs. */
export async function openConnected(site: PracticeSite, device: Device, person: string): Promise<Page> {
  const page = await openWindow(site, device, person);
  await page.evaluate((id) => databasePage.store.connect(id), person);
  return page;
}

/** The messages on the device. */
export const texts = (page: Page): Promise<string[]> =>
  page.evaluate(async () => {
    const database = await databasePage.store.openLocal();
    const rows = await database.getAll<{ content: string }>('SELECT content FROM chat_messages ORDER BY id');
    return rows.map((row) => row.content);
  });

/** The number of rows in all tables on the device. */
export const rowsOnDevice = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    const database = await databasePage.store.openLocal();
    let rows = 0;
    for (const { name } of database.schema.tables)
      rows += (await database.get<{ count: number }>(`SELECT COUNT(*) AS count FROM ${name}`)).count;
    return rows;
  });
