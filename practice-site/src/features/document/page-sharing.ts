/*
 * Connects pages to public sharing: which are public, how a change is saved, and what a visitor
 * sees. The link belongs to the single page, while being public is stored on its share root and
 * passed down from there.
 */
import { DOCUMENT_PAGES_PATH } from '@velmora/core/document/page-endpoints';
import { shownPageTitle } from '@velmora/core/document/page-title';
import { refusal } from '../../kit/refusal';
import { htmlOf } from '../../shared/live-body/body-html';
import { defineSharing } from '../../shared/sharing/define-sharing';
import { pageBody } from './body/stored-body';
import { pageRights } from './page-rights';
import { isLocked, pageOf, shareRootIdOf } from './page-row';
import { updateInheritedColumns } from './tree/subtree';

export const pageSharing = defineSharing({
  path: DOCUMENT_PAGES_PATH,
  pagePath: '/document-share',
  rights: pageRights,
  // A deleted page may still have its public time, so both columns are checked.
  all: ({ tables }) =>
    tables.document_pages.all().map(({ id, slug = null, public_at, deleted_at }) => ({
      id,
      slug,
      isPublic: !!public_at && !deleted_at,
    })),
  write(site, id, change) {
    const page = pageOf(site, id);
    // Tests for the key, not its value, so a slug of null is also handled here.
    if ('slug' in change) {
      if (isLocked(page) || page.archived_at) throw refusal(403, '頁面已鎖定或封存。');
      site.tables.document_pages.patch(id, change);
    } else {
      site.tables.document_pages.patch(shareRootIdOf(page), {
        public_at: change.isPublic ? site.time() : null,
      });
      updateInheritedColumns(site, shareRootIdOf(page));
    }
  },
  page(site, id) {
    const { content } = pageBody.copy(site, id);
    // Yields null for a page that is missing, deleted or not public, so its title is not given
    // out.
    const publicTitle = (pageId: string) => {
      const page = site.tables.document_pages.get(pageId);
      return page?.public_at && !page.deleted_at ? shownPageTitle(page.title) : null;
    };
    return {
      title: shownPageTitle(pageOf(site, id).title),
      html: content ? htmlOf(content, publicTitle) : '',
    };
  },
});
