import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { useState } from 'react';

export type PageOffline = ReturnType<typeof createPageOffline>;

/** If a page was opened offline, it saves nothing until it is opened again. */
function createPageOffline({ locked, openedOffline }: { locked(): boolean; openedOffline: boolean }) {
  return {
    readOnly: () => locked() || openedOffline,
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
}): PageOffline {
  const { page, openedOffline } = parts;
  return useState(() => createPageOffline({ locked: () => page().locked, openedOffline }))[0];
}
