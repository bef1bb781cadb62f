import { PageConnectContext } from '@velmora/app-shared/credentials/page-connect-context';
import {
  type SettingsPanels,
  SettingsPanelsContext,
} from '@velmora/app-settings/frame/settings-panels-context';
import SettingsApp from '@velmora/app-settings/settings-app';
import { lazyPart } from '@velmora/shell/frame/late-part/lazy-part';

/** The tabs of the settings whose content belongs to other apps. */
const DESKTOP_SETTINGS_PANELS: SettingsPanels = {
  conversation: lazyPart(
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
