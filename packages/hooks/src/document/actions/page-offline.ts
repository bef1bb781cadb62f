import type { PageMode } from '@velmora/core/document/page-mode';
import { canEditPage } from '@velmora/core/document/tree/page-rights';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { useState } from 'react';

export interface PageOfflineParts {
  online(): boolean;
  locked(): boolean;
  /** Defaults to whether the device is offline now. */
  openedOffline?: boolean;
}

export type PageOffline = ReturnType<typeof createPageOffline>;

/** If a page was opened offline, it saves nothing until it is opened again. */
function createPageOffline({ online, locked, openedOffline = !online() }: PageOfflineParts) {
  return {
    readOnly: () => readOnlyOf({ locked: locked(), openedOffline, online: online() }),
    opensReadOnly: () => locked() || openedOffline,
    openedOffline: () => openedOffline,
    unlessOpenedOffline:
      <Args extends unknown[]>(send: (...args: Args) => Promise<unknown>) =>
      async (...args: Args): Promise<void> => {
        if (!openedOffline) await send(...args);
      },
  };
}

/** `page` returns the newest row. */
export function useOfflineRules(parts: {
  page(): Pick<SidebarPageRow, 'locked'>;
  openedOffline: boolean;
  connectivity: Pick<Connectivity, 'isOnline'>;
}): PageOffline {
  const { page, openedOffline, connectivity } = parts;
  return useState(() =>
    createPageOffline({ online: () => connectivity.isOnline(), locked: () => page().locked, openedOffline }),
  )[0];
}

export const readOnlyOf = (facts: { locked: boolean; openedOffline: boolean; online: boolean }) =>
  facts.locked || facts.openedOffline || !facts.online;

export const pageEditable = (mode: PageMode, readOnly: boolean, page: SidebarPageRow) =>
  mode === 'edit' && !readOnly && canEditPage(page);
