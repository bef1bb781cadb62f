import { cn } from '@velmora/core/look/cn';
import { GROUP_TITLE_CLASS } from '@velmora/core/layout/tab-rail-look';
import { aboutLinkPath, SETTINGS_ABOUT_TITLE, settingsAboutLinks } from '@velmora/core/settings/about-links';
import { isSettingsTab, SETTINGS_TAB_GROUPS, type SettingsTab } from '@velmora/core/settings/settings-tabs';
import { LEAVE_IMPERSONATION, LEAVE_IMPERSONATION_PATH } from '@velmora/core/sign-in/leave-impersonation';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { Icon } from '@velmora/ui/button/icon';
import { SIDEBAR_IDLE_CLASS, SIDEBAR_ITEM_CLASS, SidebarNav } from '@velmora/ui/navigation/sidebar-nav';
import { useEffect, useRef } from 'react';

const GROUPS = SETTINGS_TAB_GROUPS.map(({ title, tabs }) => ({ title, items: tabs }));

export function SettingsSidebar({
  activeTab,
  onPick,
}: {
  activeTab: SettingsTab;
  onPick(tab: SettingsTab): void;
}) {
  const { currentUser } = useWorkspacePage().pageData;
  const services = useWorkspaceServices();
  const nav = useRef<HTMLElement>(null);

  // A link from another app may open a tab whose row is out of view in a low window.
  useEffect(() => {
    nav.current?.querySelector('[aria-current]')?.scrollIntoView({ block: 'nearest' });
  }, [activeTab]);

  return (
    <nav ref={nav} aria-label="設定" className="min-h-0 flex-1 scroll-py-2 overflow-y-auto p-2">
      <SidebarNav
        groups={GROUPS}
        value={activeTab}
        itemTestId="settings-tab"
        onPick={(value) => isSettingsTab(value) && onPick(value)}
      />

      <p className={GROUP_TITLE_CLASS}>{SETTINGS_ABOUT_TITLE}</p>
      {settingsAboutLinks({ isSuperAdmin: currentUser.isSuperAdmin, appStoreRules: false }).map((link) => (
        <SiteLink key={link.path} path={aboutLinkPath(link)} label={link.label} icon="external" />
      ))}

      <div className="mt-2 border-t border-line pt-2">
        {/* If an administrator uses somebody else's account, signing out would also end their own session. */}
        {currentUser.isImpersonating ? (
          <SiteLink path={LEAVE_IMPERSONATION_PATH} label={LEAVE_IMPERSONATION} icon="restore" />
        ) : (
          <button
            type="button"
            className={cn(SIDEBAR_ITEM_CLASS, 'text-danger-ink hover:bg-danger-wash')}
            onClick={() => services?.signOut?.()}
          >
            登出
            <Icon name="logout" />
          </button>
        )}
      </div>
    </nav>
  );
}

/**
 * This always opens a new window. When this one is about to leave its page, even if the person cancels that, the work
 * of the AI agents on this computer stops.
 */
function SiteLink({ path, label, icon }: { path: string; label: string; icon: string }) {
  return (
    <a
      href={useSitePages().address(path)}
      target="_blank"
      rel="noopener noreferrer"
      className={cn(SIDEBAR_ITEM_CLASS, SIDEBAR_IDLE_CLASS)}
    >
      <span className="truncate">{label}</span>
      <Icon name={icon} className="text-muted" />
    </a>
  );
}
