import { PresenceRow } from '@velmora/app-shared/collab/presence-row';
import { useOthersHere } from '@velmora/app-shared/collab/use-others-here';
import { ReconnectButton } from '@velmora/app-shared/layout/reconnect-button';
import { canEditPage } from '@velmora/core/document/tree/page-rights';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { MemberList } from '@velmora/core/web/collab/member-list';
import type { PageActionsStore } from '@velmora/hooks/document/actions/page-actions-store';
import type { PageModeStore } from '@velmora/hooks/document/mode/page-mode-store';
import type { ReactNode } from 'react';
import { FavoriteStar } from './favorite-star';
import { ModeToggle } from './mode-toggle';
import { ShareButton } from './share-button';

export interface PageTopBarProps {
  page: SidebarPageRow;
  breadcrumb: ReactNode;
  modeStore: PageModeStore;
  onToggleMode: () => void;
  /** The other people who have the page open. Null until the page's channel is connected. */
  presence: MemberList | null;
  /** The agents and workflows that have just changed the page. Null until the page's channel is connected. */
  writers: MemberList | null;
  store: PageActionsStore;
  online: boolean;
  /** Whether the page takes no edits until the connection is back. */
  needsConnection: boolean;
  connectivity: Connectivity;
  moreMenu: ReactNode;
}

export function PageTopBar(props: PageTopBarProps) {
  const { page, store, online } = props;
  return (
    <div
      data-test="page-top-bar"
      className="@container sticky top-0 z-20 flex h-12 shrink-0 items-center gap-3 border-b border-line bg-surface-3 px-3"
    >
      {props.breadcrumb}
      <OthersHere presence={props.presence} writers={props.writers} />
      <div className="flex shrink-0 items-center gap-1">
        <FavoriteStar
          favorite={page.is_favorite}
          online={online}
          onToggle={() => void store.getState().toggleFavorite()}
        />
        <ShareButton online={online} onOpen={() => store.getState().openDialog('share')} />
        {props.needsConnection ? (
          <ReconnectButton connectivity={props.connectivity} />
        ) : (
          <ModeToggle
            modeStore={props.modeStore}
            onToggle={props.onToggleMode}
            archived={page.archived}
            locked={page.locked}
            canEdit={canEditPage(page)}
          />
        )}
        {props.moreMenu}
      </div>
    </div>
  );
}

function OthersHere({ presence, writers }: Pick<PageTopBarProps, 'presence' | 'writers'>) {
  return <PresenceRow members={useOthersHere(presence, writers)} className="shrink-0" />;
}
