import { isFilledText } from '@velmora/core/text/is-filled-text';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { parsedJson } from '@velmora/core/json/parsed-json';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { rememberText } from '@velmora/core/platform/remember-text';
import type { AddressPick } from '@velmora/core/table-view/address-ports';
import { reopeningOf, samePick, type AddressWithNoView } from '@velmora/core/table-view/page-path-rules';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';

export interface LastView {
  /** Whether the views of the last visit may still be restored. */
  restoring(): boolean;
  /** Returns the function that stops it. */
  start(): () => void;
  /** Remembers these views for the next visit. */
  keep(viewIds: readonly string[]): void;
}

export interface LastViewParts {
  page: TableViewKind;
  memory: Pick<LocalMemory, 'read' | 'write'>;
  addressWithNoView(): AddressWithNoView;
  list: Pick<AddressPick, 'ensureLoaded' | 'lists'>;
  /** Whether the views may still be restored: the person has not selected any, and no dialog is open. */
  mayRestore(): boolean;
  /** Shows a single view, by its address. */
  open(viewId: string): void;
  /** Ticks several views in the list of the page. Missing if the page can only show one. */
  tick?(viewIds: readonly string[]): void;
  /** Called when restoring has ended, even if no view was restored. */
  restored(): void;
}

/**
 * Remembers on the device which views were shown when the person left the page. They are shown again if the address
 * names no view.
 */
export function createLastView(parts: LastViewParts): LastView {
  const { page, memory, list } = parts;
  const key = `${page}:lastView`;
  const runs = createLatestGate();
  const remembered = readKeptPick(memory, key);
  const reopening = (ids: readonly string[]) =>
    reopeningOf(ids, parts.addressWithNoView(), parts.tick !== undefined);
  let isRestoring = reopening(remembered) !== null;
  let hasKept = false;

  const keep = (viewIds: readonly string[]) => {
    hasKept = true;
    if (samePick(viewIds, readKeptPick(memory, key))) return;
    rememberText(memory, key, JSON.stringify(viewIds));
  };

  const restore = async (isSameRun: () => boolean) => {
    const isListRead = await couldLoad(list);
    if (!isSameRun()) return;
    isRestoring = false;
    if (isListRead) reopen(remembered.filter((id) => list.lists(id)));
    parts.restored();
  };

  const reopen = (listed: readonly string[]) => {
    if (!hasKept) keep(listed);
    if (!parts.mayRestore()) return;
    const way = reopening(listed);
    if (way === 'open') parts.open(listed[0]!);
    if (way === 'tick') parts.tick?.(listed);
  };

  return {
    restoring: () => isRestoring,
    start() {
      const isSameRun = runs.begin();
      if (isRestoring) void restore(isSameRun);
      return () => void runs.begin();
    },
    keep,
  };
}

export const couldLoad = (list: Pick<AddressPick, 'ensureLoaded'>): Promise<boolean> =>
  list.ensureLoaded().then(
    () => true,
    () => false,
  );

/** The view ids that are stored under the key. Older versions stored a single id instead of a list. */
function readKeptPick(memory: Pick<LocalMemory, 'read'>, key: string): string[] {
  const kept = parsedJson(readText(memory, key));
  return [...new Set((Array.isArray(kept) ? kept : [kept]).filter(isFilledText))];
}

function readText(memory: Pick<LocalMemory, 'read'>, key: string): string {
  try {
    return memory.read(key) ?? '';
  } catch {
    return '';
  }
}
