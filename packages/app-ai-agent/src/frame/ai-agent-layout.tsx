/*
 * Spreads the parts of a tab's view over the app's main shell. The list parts go into the sidebar
 * under the tab switch, the main part and the panel stand side by side in the main area, and the
 * overlays are handed to the shell separately. It has no state of its own: whether the drawer is
 * open is decided by the caller.
 */
import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { cn } from '@velmora/core/look/cn';
import { APP_LIST_BACKGROUND, APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import type { ReactNode } from 'react';
import type { AiAgentTabView } from './ai-agent-tab';

export interface AiAgentLayoutProps {
  view: AiAgentTabView;
  tabSwitch: ReactNode;
  mobileOpen: boolean;
  onCloseMobile(): void;
}

export function AiAgentLayout({ view, tabSwitch, mobileOpen, onCloseMobile }: AiAgentLayoutProps) {
  return (
    <MainShell
      heading="AI Agent"
      // The conversation app uses the same key, so that both sidebars have the same width.
      storageKey="chat:sidebar"
      defaultWidth={320}
      minWidth={300}
      mobileOpen={mobileOpen}
      onCloseMobile={onCloseMobile}
      sidebarClass={APP_LIST_BACKGROUND}
      mainClass={cn(APP_MAIN_BACKGROUND, 'relative flex overflow-clip')}
      sidebar={
        <AiAgentSidebar
          tabSwitch={tabSwitch}
          listHeader={view.listHeader}
          list={view.list}
          createButton={view.createButton}
        />
      }
      overlays={view.overlays}
    >
      {view.main}
      {view.panel}
    </MainShell>
  );
}

type AiAgentSidebarProps = Pick<AiAgentTabView, 'listHeader' | 'list' | 'createButton'> & {
  tabSwitch: ReactNode;
};

/**
 * The switch and the header keep their height, and `min-h-0` lets the list get shorter than its
 * rows, so that only the list scrolls. The button is placed absolutely and does not move with the
 * rows. Without a header its wrapper is left out too, or its border would remain as a stray line.
 */
function AiAgentSidebar({ tabSwitch, listHeader, list, createButton }: AiAgentSidebarProps) {
  return (
    <>
      <div className="shrink-0 px-3 py-2">{tabSwitch}</div>
      {listHeader && <div className="shrink-0 border-b border-line px-3 pb-2">{listHeader}</div>}
      {/* With the padding at the end, the last row can be scrolled out from under the button. */}
      <div className="min-h-0 flex-1 overflow-y-auto p-2 pb-20">{list}</div>
      <div className="absolute right-4 bottom-4 flex">{createButton}</div>
    </>
  );
}
