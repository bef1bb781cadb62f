/*
 * Fills the user menu with a header for the current user, then the settings and, during an
 * impersonation, a link that leaves it. The panel keeps no state of its own: the user menu tells
 * it whether it is open, and the callbacks lead back there, where closing and navigating are
 * decided. The user menu loads this module with a dynamic import, so a static import of it there
 * would bring it back into the first load.
 */
import { cn } from '@velmora/core/look/cn';
import { LEAVE_IMPERSONATION, LEAVE_IMPERSONATION_PATH } from '@velmora/core/sign-in/leave-impersonation';
import type { StartUpUser } from '@velmora/core/web/start-up/start-up-data';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Pill } from '@velmora/ui/status/pill';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { SettingsMenu } from './settings-menu';
import { UserPicture } from './user-picture';

/**
 * Kept outside the component, so that each render gives the tooltip the same object.
 */
const USER_MENU_TOOLTIP = { delay: 0 };

/**
 * The line above a section belongs to the section itself, so a section that is left out leaves no
 * stray line behind.
 */
const SECTION_CLASS = 'border-t border-line py-1';

const MENU_ITEM_CLASS =
  'flex h-8 items-center gap-3 px-3 transition-colors hover:bg-surface-hover focus-visible:-outline-offset-2';

export interface UserMenuPanelProps {
  currentUser: StartUpUser;
  /** Whether to show the settings. */
  showSettings: boolean;
  /**
   * Can be false while the panel is still drawn, because the user menu keeps it for the leave
   * animation.
   */
  menuOpen: boolean;
  /**
   * Takes a path such as '/settings'. The user menu only notes it and closes; the navigation
   * follows once the menu has gone.
   */
  onOpenPage(to: string): void;
  onOpenSitePage(): void;
}

/** The content of the user menu. It is loaded after the first screen. */
export function UserMenuPanel({
  currentUser,
  showSettings,
  menuOpen,
  onOpenPage,
  onOpenSitePage,
}: UserMenuPanelProps) {
  // Without a level label the pill is left out, and the name stands alone beside the picture.
  return (
    <>
      <div className="flex items-center gap-3 p-3">
        <UserPicture user={currentUser} size={36} />
        <div className="flex min-w-0 grow flex-col items-start gap-0.5">
          <span className="max-w-full truncate font-semibold">{currentUser.name}</span>
          {currentUser.levelLabel && (
            <Pill
              className={cn(
                'text-ink',
                currentUser.levelIsPaid ? 'bg-petal-purple-wash' : 'bg-petal-green-wash',
              )}
            >
              {currentUser.levelLabel}
            </Pill>
          )}
        </div>
        {showSettings && (
          <Tooltip content="設定" options={USER_MENU_TOOLTIP}>
            <IconButton label="設定" onClick={() => onOpenPage('/settings')}>
              <Icon name="gear" />
            </IconButton>
          </Tooltip>
        )}
      </div>
      {showSettings && (
        <div className={SECTION_CLASS}>
          <SettingsMenu
            menuOpen={menuOpen}
            isSuperAdmin={currentUser.isSuperAdmin}
            onOpenPage={onOpenPage}
            onOpenSitePage={onOpenSitePage}
          />
        </div>
      )}
      {currentUser.isImpersonating === true && (
        <div className={SECTION_CLASS}>
          <LeaveImpersonation />
        </div>
      )}
    </>
  );
}

/**
 * Opens a new window, because leaving the page in this one, or even only trying to, would stop the agent's work on
 * the computer.
 */
function LeaveImpersonation() {
  const sitePages = useSitePages();
  return (
    <a
      href={sitePages.address(LEAVE_IMPERSONATION_PATH)}
      target="_blank"
      rel="noopener noreferrer"
      className={MENU_ITEM_CLASS}
    >
      <Icon name="restore" className="w-9" />
      {LEAVE_IMPERSONATION}
    </a>
  );
}
