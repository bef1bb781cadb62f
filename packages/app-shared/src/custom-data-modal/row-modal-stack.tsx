import type { LinkedRowEntry, LinkedRowStack } from '@velmora/hooks/custom-data/linked-rows/linked-row-stack';
import {
  useLinkedRowStack,
  type LinkedRowSource,
} from '@velmora/hooks/custom-data/linked-rows/use-linked-row-stack';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { LinkedRowOpenerContext } from '../custom-table/field-input/row-contexts';
import { ROW_NOT_OPENED } from '../table-view/use-unread-row-toast';
import { useRefusalToast } from '../toast/use-refusal-toast';
import { NEEDS_CONNECTION } from './dialogs/row-needs-connection-dialog';
import { RowBeingRead } from './row-being-read';
import { RowModal, type RowModalProps } from './row-modal';
import { createOpenerFocus } from './opener-focus';
import type { RowModalLayer } from './row-modal-layer';

/** The row that the page itself has open. */
export interface RowModalPageBox extends Omit<RowModalProps, 'tables' | 'layer'> {
  /** Changes whenever the page opens another row, but not when a new row gets its id. */
  boxKey: number;
  tables: RowModalProps['tables'];
}

export interface RowModalStackProps extends Pick<LinkedRowSource, 'kind' | 'views' | 'onLinkedRowSaved'> {
  /** Null while no row is open. */
  pageBox: RowModalPageBox | null;
}

/**
 * The page's open row and, above it, a dialog for each linked row that was opened. Only the page's own row is in the
 * address.
 */
export function RowModalStack({ pageBox, ...source }: RowModalStackProps) {
  const connectivity = useWorkspaceServices()?.connectivity;
  const tell = useRefusalToast();
  const latest = useLatest(pageBox);
  const [focus] = useState(() => createOpenerFocus());

  const stack = useLinkedRowStack({
    ...source,
    pageRowId: () => latest.read()?.row.id ?? null,
  });
  const entries = useStore(stack.store, (state) => state.entries);
  const isReading = useStore(stack.store, (state) => state.isReading);
  const isOpen = useCallback(
    (rowId: string) =>
      rowId === latest.read()?.row.id || stack.store.getState().entries.some(({ row }) => row.id === rowId),
    [latest, stack],
  );
  const openRow = useCallback(
    async (rowId: string) => {
      if (!isOpen(rowId)) focus.keep(rowId);
      if (await stack.open(rowId)) return;
      tell(connectivity?.isOnline() === false ? NEEDS_CONNECTION : ROW_NOT_OPENED);
    },
    [isOpen, focus, stack, connectivity, tell],
  );

  const pressChip = useCallback((id: string) => void openRow(id), [openRow]);

  // The linked rows are closed when the page opens another row, but not when a new row gets its id.
  const seen = useRef<{ boxKey?: number; rowId?: string | null }>({});
  const [boxKey, rowId] = [pageBox?.boxKey, pageBox?.row.id];
  useLayoutEffect(() => {
    const before = seen.current;
    seen.current = { boxKey, rowId };
    if (before.boxKey === boxKey && (before.rowId === rowId || before.rowId === null)) return;
    focus.forget();
    stack.empty();
  }, [boxKey, rowId, focus, stack]);
  // This is not a layout effect, because a dialog that closes late moves the focus only after the layout effects.
  useEffect(() => focus.drawn(), [entries, focus]);

  const pageLayer = useMemo(
    (): RowModalLayer => ({
      steps: null,
      isTop: () => stack.isTop(null),
      hold: (dialog) => stack.hold(null, dialog),
      takesFocus: false,
    }),
    [stack],
  );
  if (!pageBox) return null;
  const { boxKey: key, ...box } = pageBox;
  return (
    <LinkedRowOpenerContext value={pressChip}>
      <RowModal key={key} {...box} layer={pageLayer} />
      {entries.map((entry) => (
        <LinkedRowDialog
          key={`above-${entry.key}`}
          entry={entry}
          tables={pageBox.tables}
          stack={stack}
          onClosed={() => {
            focus.giveBack(entry.row.id);
            stack.closed(entry.key);
          }}
        />
      ))}
      {isReading && <RowBeingRead title="讀取中…" onClose={stack.stopReading} />}
    </LinkedRowOpenerContext>
  );
}

interface LinkedRowDialogProps extends Pick<RowModalProps, 'tables'> {
  entry: LinkedRowEntry;
  stack: LinkedRowStack;
  onClosed: () => void;
}

function LinkedRowDialog({ entry: { key, row, view }, stack, tables, onClosed }: LinkedRowDialogProps) {
  const layer = useMemo(
    (): RowModalLayer => ({
      steps: ['history'],
      isTop: () => stack.isTop(key),
      hold: (dialog) => stack.hold(key, dialog),
      takesFocus: true,
    }),
    [stack, key],
  );
  return (
    <RowModal
      row={row}
      view={view}
      tables={tables}
      layer={layer}
      onClose={onClosed}
      onUpdated={(fresh) => stack.saved(key, fresh)}
    />
  );
}
