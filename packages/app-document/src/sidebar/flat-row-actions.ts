/*
 * Decides what a row in a flat section offers: nothing for favorite and recent, restoring for
 * archived, and both restoring and forced deletion otherwise.
 */
import type { FlatPageRow } from '@velmora/core/document/tree/page-rows';
import type { FlatSectionKind } from '@velmora/core/document/tree/sidebar-sections';
import type { SidebarActions } from '@velmora/hooks/document/sidebar/sidebar-actions';

export interface FlatRowActions {
  onRestore?: (row: FlatPageRow) => void;
  onForceDelete?: (row: FlatPageRow) => void;
}

export function flatRowActions(kind: FlatSectionKind, actions: SidebarActions): FlatRowActions {
  if (kind === 'favorite' || kind === 'recent') return {};
  // The kind goes along to tell bringBack which section the row is in.
  const onRestore = (row: FlatPageRow) => actions.bringBack(row, kind);
  return kind === 'archived'
    ? { onRestore }
    : { onRestore, onForceDelete: (row) => actions.forceDelete(row) };
}
