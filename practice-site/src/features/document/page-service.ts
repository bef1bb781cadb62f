import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { SentGrant } from '@velmora/core/permission/permission-answer';
import type { Site } from '../../kit/site';
import { doc, linesOf } from '../../shared/live-body/blocks';
import {
  blocksOf,
  PRACTICE_WRITER,
  type BodyWriter,
  type GivenBody,
} from '../../shared/live-body/define-live-body';
import { updateThatAppends } from '../../shared/live-body/yjs-body';
import { pageBody } from './body/stored-body';
import { pageHistory } from './page-history';
import { pageRights } from './page-rights';
import { editPage } from './page-row';
import { addPage, type NewPage } from './tree/add-page';
import { updateInheritedColumns } from './tree/subtree';

/** What seeds, other features and tests do with pages: `site.services.pages`. None of it checks rights. */
export interface Pages {
  /**
   * Returns the new page's id. `body` is written into its log and its Cached Copy, as if somebody had typed it.
   * `content` is only written into the Cached Copy, as for a page that a workflow made.
   */
  make(page: NewPage & { body?: GivenBody; content?: GivenBody }): string;
  /** Gives a page a Grant List of its own. */
  share(id: string, grants: SentGrant[]): void;
  /** Replaces the Cached Copy and marks it. The next window that opens the page writes that body into the log. */
  rewrite(id: string, body: GivenBody, writer?: BodyWriter): void;
  /** Adds blocks at the end. Open windows show them with the writer's caret, if the log is up to date. */
  append(id: string, body: GivenBody, writer?: BodyWriter): void;
  /** The body, as the updates in its log define it. */
  body(id: string): BodyDoc;
  /** The words of each block of that body. */
  lines(id: string): string[];
  /** The words of each block of the Cached Copy. */
  cachedLines(id: string): string[];
}

export function createPages(site: Site): Pages {
  function asEditBy(writer: BodyWriter, id: string, change: () => void): void {
    const by = writer.kind === 'agent' ? { agentName: writer.name } : { workflowName: writer.name };
    pageHistory.track(site, id, by, change);
    editPage(site, id);
  }

  const pages: Pages = {
    make({ body, content = body, ...page }) {
      const { id } = addPage(site, page);
      if (body) pageBody.append(site, id, updateThatAppends([], blocksOf(body)).payload);
      if (content) pageBody.storeCopy(site, id, doc(...blocksOf(content)));
      return id;
    },

    share(id, grants) {
      site.tables.document_pages.patch(id, { inherits: 0 });
      pageRights.lists.set(site, id, grants);
      updateInheritedColumns(site, id);
    },

    rewrite: (id, body, writer = PRACTICE_WRITER) =>
      asEditBy(writer, id, () => pageBody.storeCopy(site, id, doc(...blocksOf(body)), true)),

    append: (id, body, writer = PRACTICE_WRITER) =>
      asEditBy(writer, id, () => pageBody.write(site, id, blocksOf(body), writer)),

    body: (id) => pageBody.read(site, id),
    lines: (id) => linesOf(pageBody.read(site, id)),
    cachedLines: (id) => linesOf(pageBody.copy(site, id).content),
  };
  return pages;
}
