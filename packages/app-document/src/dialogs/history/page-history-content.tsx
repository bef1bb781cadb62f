/*
 * Shows one recorded version of a page, its title above its body. The body goes through the shared
 * history view, with an extension that draws page links from the tree.
 */
import { HistoryBodyView } from '@velmora/app-shared/history/history-body-view';
import { isPageRecordedContent } from '@velmora/core/document/page-recorded-content';
import { shownPageTitle } from '@velmora/core/document/page-title';
import type { WholeHistoryRecord } from '@velmora/core/history/history-record';
import { pageLinkNode } from '@velmora/editor/page-links/page-link-node';
import type { PageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import { useState } from 'react';
import { useTreePageLinks } from '../../page/body/use-page-links';

export interface PageHistoryContentProps {
  record: WholeHistoryRecord;
  tree: PageTreeStore;
  smallText?: boolean;
}

export function PageHistoryContent({ record, tree, smallText = false }: PageHistoryContentProps) {
  // Links in an old version show the current titles of their pages.
  const links = useTreePageLinks(tree);
  // The extensions are made once, on the first render, so the body view keeps getting the same
  // array.
  const [extensions] = useState(() => [pageLinkNode({ links })]);
  const { content } = record;
  // A record of another shape draws nothing. The check comes after the hooks, which have to run on
  // every render.
  if (!isPageRecordedContent(content)) return null;

  return (
    <div className="flex flex-col gap-3">
      <h3 className="text-2xl font-semibold wrap-anywhere">{shownPageTitle(content.title)}</h3>
      <HistoryBodyView
        recordId={record.id}
        body={content.content}
        extensions={extensions}
        smallText={smallText}
      />
    </div>
  );
}
