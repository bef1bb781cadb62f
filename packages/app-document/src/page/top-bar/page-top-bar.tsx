/*
 * Renders the bar at the top of a page, from the path on the left to the menu on the right.
 * `PageTopBar` keeps no state: the path and the menu arrive as finished nodes, the star and the
 * sharing button call actions of the page's store, and the mode button reads its own store.
 * `online` disables the star and the sharing button, while `needsConnection` decides separately
 * whether the mode button gives way to a reconnect button.
 */
import { PresenceRow } from '@velmora/app-shared/collab/presence-row';
import { useOthersHere } from '@velmora/app-shared/collab/use-others-here';
import { keepFocus } from '@velmora/app-shared/editor/keep-focus';
import { ReconnectButton } from '@velmora/app-shared/layout/reconnect-button';
import { favoriteWords } from '@velmora/core/document/page-menu-rows';
import { modeToggleLabel } from '@velmora/core/document/page-mode';
import { PAGE_SHARE_WORDS } from '@velmora/core/document/page-share-rules';
import { canEditPage } from '@velmora/core/document/tree/page-rights';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import type { MemberList } from '@velmora/core/web/collab/member-list';
import type { PageActionsStore } from '@velmora/hooks/document/actions/page-actions-store';
import type { PageModeStore } from '@velmora/hooks/document/mode/page-mode-store';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { BarButton } from './bar-button';

export interface PageTopBarProps {
  page: SidebarPageRow;
  breadcrumb: ReactNode;
  modeStore: PageModeStore;
  /**
   * Only runs while the page is unlocked and editable, because the mode button is disabled
   * otherwise.
   */
  onToggleMode: () => void;
  /** The other people who have the page open. Null until the page's channel is connected. */
  presence: MemberList | null;
  /** The agents and workflows that have just changed the page. Null until the page's channel is connected. */
  writers: MemberList | null;
  /**
   * Only read at the moment of a press, through `getState`, so changes in this store don't render
   * the bar again.
   */
  store: PageActionsStore;
  /**
   * Has no effect on the mode button, which depends on `needsConnection` and the rights to the
   * page.
   */
  online: boolean;
  /** Whether the page takes no edits until the connection is back. */
  needsConnection: boolean;
  /**
   * Used by the reconnect button alone.
   */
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

/**
 * The hook is called in a component of its own, so that people who come and go render this row
 * again and not the whole bar. Either list may be null.
 */
function OthersHere({ presence, writers }: Pick<PageTopBarProps, 'presence' | 'writers'>) {
  return <PresenceRow members={useOthersHere(presence, writers)} className="shrink-0" />;
}

export interface FavoriteStarProps {
  favorite: boolean;
  online: boolean;
  onToggle: () => void;
}

/**
 * The words name what a press would do, so they change with `favorite`, and they serve as both the
 * tooltip and the accessible name. `keepFocus` acts on mouse down, since that is when a browser
 * would move the focus out of the editor.
 */
export function FavoriteStar({ favorite, online, onToggle }: FavoriteStarProps) {
  const words = favoriteWords(favorite);
  return (
    <DisabledTooltip content={words}>
      <IconButton label={words} disabled={!online} onMouseDown={keepFocus} onClick={onToggle}>
        {favorite ? <Icon name="starFilled" className="text-warning" /> : <Icon name="star" />}
      </IconButton>
    </DisabledTooltip>
  );
}

export function ShareButton({ online, onOpen }: { online: boolean; onOpen: () => void }) {
  const { title } = PAGE_SHARE_WORDS;
  return (
    <BarButton
      icon="share"
      tooltip={title}
      disabled={!online}
      data-test="open-share-and-permission"
      onClick={onOpen}
    >
      {title}
    </BarButton>
  );
}

export interface ModeToggleProps {
  modeStore: PageModeStore;
  onToggle: () => void;
  archived: boolean;
  locked: boolean;
  canEdit: boolean;
}

/**
 * Subscribes to the mode here, so a change of mode renders only this button.
 */
export function ModeToggle({ modeStore, onToggle, archived, locked, canEdit }: ModeToggleProps) {
  const mode = useStore(modeStore, (state) => state.mode);
  // Everything in the label except `text` is passed on as props of `BarButton`. `disabled` stands
  // after the spread and therefore wins over a field of that name. `archived` only influences the
  // label: the button is disabled by `locked` or a missing right to edit.
  const { text, ...look } = modeToggleLabel({ archived, locked, canEdit, mode });
  return (
    <BarButton {...look} disabled={locked || !canEdit} onClick={onToggle}>
      {text}
    </BarButton>
  );
}
