import { viewPermissionReadsOver } from '@velmora/core/table-view/field-permissions';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { viewBoxRequestsOver } from '@velmora/core/table-view/view-box-requests';
import { useLayoutEffect, useState } from 'react';
import { useHttpClient } from '../../http/http-client-context';
import { holdValue } from '../../shared/hold-value';
import { useLatest } from '../../shared/use-latest';
import { openViewBox, type OpenedViewBox, type ViewBoxCallbacks, type ViewBoxOptions } from './open-view-box';

export interface ViewBoxOpeningProps<Kind extends TableViewKind>
  extends
    Pick<ViewBoxOptions<Kind>, 'kind' | 'view' | 'table' | 'openTab' | 'picks' | 'sections'>,
    ViewBoxCallbacks<Kind> {
  importsFinished?: number | undefined;
}

/**
 * Creates the settings of a view once. Changes of `view`, `table`, `openTab` and the callbacks are applied, but those
 * of the kind, the choices and the sections are ignored.
 */
export function useViewBoxOpening<Kind extends TableViewKind>(
  props: ViewBoxOpeningProps<Kind>,
): OpenedViewBox<Kind> {
  const { view, table, openTab, importsFinished = 0 } = props;
  const http = useHttpClient();
  const latest = useLatest<ViewBoxCallbacks<Kind>>(props);
  const [{ shown, opened }] = useState(() => {
    const { kind, picks, sections } = props;
    const shown = holdValue(false);
    const opened = openViewBox({
      kind,
      view,
      table,
      openTab,
      picks,
      sections,
      requests: viewBoxRequestsOver(http),
      permissionReads: viewPermissionReadsOver(http),
      page: latest.read,
      shown,
    });
    return { shown, opened };
  });
  const { live, tab } = opened.basis;

  useLayoutEffect(() => {
    shown.set(true);
    return () => shown.set(false);
  }, [shown]);
  // Also runs after the first render, so that the first tab begins to read its data.
  useLayoutEffect(
    () => live.setState({ view, table, importsFinished }),
    [live, view, table, importsFinished],
  );
  useLayoutEffect(() => {
    if (openTab) tab.getState().open(openTab);
  }, [tab, openTab]);
  return opened;
}
