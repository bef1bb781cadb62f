import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { SentGrant } from '@velmora/core/permission/permission-answer';
import type { Site } from '../../kit/site';
import { doc, linesOf, paragraph } from '../../shared/live-body/blocks';
import { updateThatAppends } from '../../shared/live-body/yjs-body';
import type { ExecutorKind } from '../../shared/permission/executors';
import { channelOfPage, pageBody } from './body/stored-body';
import { pageHistory } from './page-history';
import { pageRights } from './page-rights';
import { editPage } from './page-row';
import { addPage, type NewPage } from './tree/add-page';
import { settleSubtree } from './tree/subtree';

/** A whole body, or the words of its paragraphs. */
export type GivenBody = BodyDoc | string[];

export interface BodyWriter {
  kind: ExecutorKind;
  id: string;
  name: string;
}

/** What seeds, other features and tests do with pages: `site.services.pages`. None of it checks rights. */
export interface Pages {
  /**
   * Returns the new page's id. `body` stands in its log and its Cached Copy, as if somebody had typed it. `content`
   * stands in the Cached Copy alone, as in a page that a workflow made.
   */
  make(page: NewPage & { body?: GivenBody; content?: GivenBody }): string;
  /** Gives a page a Grant List of its own. */
  share(id: string, grants: SentGrant[]): void;
  /** Replaces the Cached Copy from outside the editor and marks it. The next window that opens the page lands it. */
  rewrite(id: string, body: GivenBody, writer?: BodyWriter): void;
  /** Adds blocks at the end. Open windows show them at once, with the writer's caret. */
  append(id: string, body: GivenBody, writer?: BodyWriter): void;
  /** The body that the log adds up to. */
  body(id: string): BodyDoc;
  /** The words of each block of that body. */
  lines(id: string): string[];
  /** The words of each block of the Cached Copy. */
  cachedLines(id: string): string[];
}

export const PRACTICE_WRITER: BodyWriter = { kind: 'agent', id: 'practice', name: 'AI Agent' };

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
      settleSubtree(site, id);
    },

    rewrite: (id, body, writer = PRACTICE_WRITER) =>
      asEditBy(writer, id, () => pageBody.storeCopy(site, id, doc(...blocksOf(body)), true)),

    append(id, body, writer = PRACTICE_WRITER) {
      const log = pageBody.log(site, id);
      const { content, isWrittenOutside } = pageBody.copy(site, id);
      const cachedBlocks = content?.content ?? [];
      // The body stands in the Cached Copy alone. Were the log begun with the new blocks, no window would seed it.
      if (isWrittenOutside || (log.length === 0 && cachedBlocks.length > 0))
        return pages.rewrite(id, doc(...cachedBlocks, ...blocksOf(body)), writer);

      const { payload, lastBlock } = updateThatAppends(log, blocksOf(body));
      pageBody.append(site, id, payload);
      asEditBy(writer, id, () => pageBody.storeCopy(site, id, pageBody.read(site, id)));
      site.live.broadcast(channelOfPage(id), 'body.written', { writer, last_block: lastBlock });
    },

    body: (id) => pageBody.read(site, id),
    lines: (id) => linesOf(pageBody.read(site, id)),
    cachedLines: (id) => linesOf(pageBody.copy(site, id).content),
  };
  return pages;
}

const blocksOf = (body: GivenBody) =>
  Array.isArray(body) ? body.map((words) => paragraph(words)) : (body.content ?? []);
