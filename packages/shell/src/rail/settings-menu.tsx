import { aboutLinkPath } from '@velmora/core/settings/about-links';
import { SETTINGS_TAB_GROUPS, settingsPath } from '@velmora/core/settings/settings-tabs';
import { USER_MENU_MORE_TITLE, userMenuMoreLinks } from '@velmora/core/workspace/user-menu-more-links';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { SubmenuList, type SubmenuGroup } from '@velmora/ui/menu/submenu-list';

/** As high as a row of the submenu, with its label aligned to the person's name. */
const GROUP_ROW_CLASS =
  'h-8 cursor-pointer pr-3 pl-15 text-sm transition-colors hover:bg-surface-hover focus-visible:-outline-offset-2 data-[state=open]:bg-primary-wash data-[state=open]:text-primary-ink';

export interface SettingsMenuProps {
  /** Whether the User Menu is open. */
  menuOpen: boolean;
  isSuperAdmin: boolean;
  /** Opens an address of the program after the User Menu has closed. */
  onOpenPage(path: string): void;
  /** Called when a page of the site was opened. */
  onOpenSitePage(): void;
}

/** The settings by their groups, and the site's own pages. */
export function SettingsMenu({ menuOpen, isSuperAdmin, onOpenPage, onOpenSitePage }: SettingsMenuProps) {
  const sitePages = useSitePages();

  const settings = SETTINGS_TAB_GROUPS.map(({ title, tabs }): SubmenuGroup => ({
    key: title,
    label: title,
    rows: tabs.map(({ value, label }) => ({
      key: value,
      label,
      run: () => onOpenPage(settingsPath(value)),
    })),
  }));
  const more: SubmenuGroup = {
    key: USER_MENU_MORE_TITLE,
    label: USER_MENU_MORE_TITLE,
    rows: userMenuMoreLinks({ isSuperAdmin }).map((link) => ({
      key: link.path,
      label: link.label,
      href: sitePages.address(aboutLinkPath(link)),
      run: onOpenSitePage,
    })),
  };

  return <SubmenuList groups={[...settings, more]} active={menuOpen} rowClassName={GROUP_ROW_CLASS} />;
}
