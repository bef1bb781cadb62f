import type { BodyNode } from '@velmora/core/document/body-doc';
import { DOCUMENT_PAGES_PATH } from '@velmora/core/document/page-endpoints';
import { shownPageTitle } from '@velmora/core/document/page-title';
import { refusal } from '../../kit/refusal';
import { defineSharing } from '../../shared/sharing/define-sharing';
import { escapeHtml } from '../../shared/site-page';
import { pageBody } from './body/stored-body';
import { pageRights } from './page-rights';
import { isLocked, pageOf, shareRootIdOf } from './page-row';
import { settleSubtree } from './tree/subtree';

export const pageSharing = defineSharing({
  path: DOCUMENT_PAGES_PATH,
  pagePath: '/document-share',
  rights: pageRights,
  all: ({ tables }) =>
    tables.document_pages.all().map(({ id, slug = null, public_at, deleted_at }) => ({
      id,
      slug,
      isPublic: !!public_at && !deleted_at,
    })),
  write(site, id, change) {
    const page = pageOf(site, id);
    if ('slug' in change) {
      if (isLocked(page) || page.archived_at) throw refusal(403, '頁面已鎖定或封存。');
      site.tables.document_pages.patch(id, change);
    } else {
      site.tables.document_pages.patch(shareRootIdOf(page), {
        public_at: change.isPublic ? site.time() : null,
      });
      settleSubtree(site, shareRootIdOf(page));
    }
  },
  page(site, id) {
    const { content } = pageBody.copy(site, id);
    return { title: shownPageTitle(pageOf(site, id).title), html: content ? htmlOf(content) : '' };
  },
});

const TAGS = new Map(
  Object.entries({
    paragraph: 'p',
    heading: 'h2',
    blockquote: 'blockquote',
    codeBlock: 'pre',
    bulletList: 'ul',
    taskList: 'ul',
    orderedList: 'ol',
    listItem: 'li',
    taskItem: 'li',
    table: 'table',
    tableRow: 'tr',
    tableHeader: 'th',
    tableCell: 'td',
  }),
);

/** The Share Page shows the words in their blocks, without marks, pictures or links. */
function htmlOf({ type, text = '', content = [] }: BodyNode): string {
  const inner = escapeHtml(text) + content.map(htmlOf).join('');
  const tag = TAGS.get(type);
  return tag ? `<${tag}>${inner}</${tag}>` : inner;
}
