/*
 * Gives pages a history whose versions hold a title and a body. Restoring compares the version
 * with the present content and changes only what is needed.
 */
import { DOCUMENT_PAGES_PATH } from '@velmora/core/document/page-endpoints';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { refusal } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { defineHistory } from '../../shared/history/define-history';
import { doc, paragraph } from '../../shared/live-body/blocks';
import { pageBody } from './body/stored-body';
import { pageRights } from './page-rights';
import { editPage, isLive, isLocked, pageOf } from './page-row';

/**
 * The fallbacks give an untitled or empty page a comparable value, so restoring an equally empty
 * version counts as no change.
 */
const contentOf = (site: Site, id: string) => ({
  title: pageOf(site, id).title ?? '',
  content: pageBody.copy(site, id).content ?? doc(paragraph()),
});

export const pageHistory = defineHistory({
  name: 'page',
  path: DOCUMENT_PAGES_PATH,
  rights: pageRights,
  groupMinutes: 10,
  content: contentOf,
  shortTexts: ({ title }) => ({ title }),
  restore(site, id, { title, content }) {
    const page = pageOf(site, id);
    if (isLocked(page) || !isLive(page)) throw refusal(422, '頁面已鎖定或封存，不能還原。');
    const now = contentOf(site, id);
    // Nothing is written here, so the edit time stays as it was.
    if (holdsSameData(now, { title, content })) return { body: content, updated_at: page.updated_at };
    // The window that requested the restore writes the body into the log. If it is closed before that, the next window
    // does it.
    if (!holdsSameData(now.content, content)) pageBody.storeCopy(site, id, content, true);
    // This also runs when only the title differs, and then the stored body is left alone.
    return { body: content, ...editPage(site, id, { title }) };
  },
});
