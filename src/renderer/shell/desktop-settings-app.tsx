import { PageConnectContext } from '@velmora/app-shared/credentials/page-connect-context';
import { lazyPanel } from '@velmora/app-settings/frame/lazy-panel';
import {
  type SettingsPanels,
  SettingsPanelsContext,
} from '@velmora/app-settings/frame/settings-panels-context';
import SettingsApp from '@velmora/app-settings/settings-app';

/** The tabs whose panels belong to other apps. */
const DESKTOP_SETTINGS_PANELS: SettingsPanels = {
  conversation: lazyPanel(
    async () =>
      (await import('@velmora/app-conversation/settings/conversation-settings-tab')).ConversationSettingsTab,
  ),
};

export default function DesktopSettingsApp() {
  return (
    <SettingsPanelsContext value={DESKTOP_SETTINGS_PANELS}>
      <PageConnectContext value="site-page">
        <SettingsApp />
      </PageConnectContext>
    </SettingsPanelsContext>
  );
}
