import { useQueryClient } from '@tanstack/react-query';
import { readRow } from '@velmora/core/custom-data/row/row-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { viewRefOf } from '@velmora/core/table-view/view-ref';
import { useState } from 'react';
import { useHttpClient } from '../../http/http-client-context';
import { useLatest } from '../../shared/use-latest';
import { viewListQuery } from '../../table-view/view-list';
import { createLinkedRowStack, type LinkedRowStack, type LinkedRowStackOptions } from './linked-row-stack';
import { createLinkedRowViews, type LinkedRowViews, type LinkedRowViewsOptions } from './linked-row-views';

export interface LinkedRowSource extends Pick<LinkedRowStackOptions, 'pageRowId' | 'onLinkedRowSaved'> {
  kind: LinkedRowViewsOptions['kind'];
  views: LinkedRowViewsOptions['own'];
}

/** The rows that were opened by links, as long as the page is mounted. */
export function useLinkedRowStack(source: LinkedRowSource): LinkedRowStack {
  const http = useHttpClient();
  const client = useQueryClient();
  const { read } = useLatest(source);
  const [stack] = useState(() => {
    const views = createLinkedRowViews({
      kind: source.kind,
      own: { listed: () => read().views.listed(), projects: () => read().views.projects() },
      readOther: (kind) => client.fetchQuery(viewListQuery(http, kind)),
    });
    return createLinkedRowStack({
      open: (rowId) => openLinkedRow(http, views, rowId),
      pageRowId: () => read().pageRowId(),
      onLinkedRowSaved: (row) => read().onLinkedRowSaved(row),
    });
  });
  return stack;
}

/**
 * The row is first read to find out its table. It is read again with the view in which it opens, if that may show other
 * cards.
 */
export async function openLinkedRow(http: HttpClient, { viewFor }: LinkedRowViews, rowId: string) {
  try {
    const row = await readRow(http, rowId);
    const view = await viewFor(row.custom_table_id);
    if (!view) return null;
    const isWhole = !row.field_access && !view.field_words;
    return { row: isWhole ? row : await readRow(http, rowId, viewRefOf(view)), view };
  } catch {
    return null;
  }
}
