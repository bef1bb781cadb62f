import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { cn } from '@velmora/core/look/cn';
import { DOCUMENT_SIDEBAR_KEY } from '@velmora/core/document/tree/sidebar-sections';
import { APP_LIST_BACKGROUND, APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import type { ReactNode } from 'react';

export function DocumentFrame({ sidebar, main }: { sidebar: ReactNode; main: ReactNode }) {
  return (
    <MainShell
      heading={null}
      storageKey={DOCUMENT_SIDEBAR_KEY}
      defaultWidth={256}
      sidebarClass={APP_LIST_BACKGROUND}
      // With the scroll padding, elements that are scrolled into view are not covered by the sticky toolbar.
      mainClass={cn(APP_MAIN_BACKGROUND, 'scroll-pt-14 overflow-y-auto')}
      sidebar={sidebar}
    >
      {main}
    </MainShell>
  );
}
