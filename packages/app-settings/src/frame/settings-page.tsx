/*
 * Lays out the settings app: the sidebar with the tabs, and the panel of the tab that the address
 * names. The panel is looked up among the app's own ones, then among those of other apps, and
 * `EmptyTab` is the last resort. The flags of an own panel then decide who shows the heading and
 * who scrolls. Picking a tab goes through `askThenGo`, so the address changes first and the new
 * panel follows from it.
 */
import { useAskThenGo } from '@velmora/app-shared/address/use-ask-then-go';
import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { APP_LIST_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import { PANEL_TITLE_CLASS } from '@velmora/core/layout/tab-rail-look';
import { type SettingsPageAddress, settingsTabOf } from '@velmora/core/settings/settings-address';
import { settingsPath, type SettingsTab, settingsTabLabel } from '@velmora/core/settings/settings-tabs';
import { CREDENTIAL_DRIVE_PICKER_LABEL, SETTINGS_TAB_NOT_OPEN } from '@velmora/core/settings/settings-words';
import { StatusText } from '@velmora/ui/form/status-text';
import { type ComponentType, Suspense } from 'react';
import { OWN_PANELS } from './own-panels';
import { PanelCrumbs } from './panel-crumbs';
import { useSettingsPanel } from './settings-panels-context';
import { SettingsSidebar } from './settings-sidebar';

export function SettingsPage({ address }: { address: SettingsPageAddress }) {
  const askThenGo = useAskThenGo();
  const tab = settingsTabOf(address);
  const own = OWN_PANELS[tab];
  // Called even if `own` exists, because a hook has to run in every render.
  const fromOtherApp = useSettingsPanel(tab);
  const panel = <PanelSlot panel={own?.component ?? fromOtherApp ?? EmptyTab} />;

  // For example, `agent` fills the main area and hands its label to `MainShell`, `voice` gets a
  // `PanelHeading`, and `projects` gets neither. The `key` makes React build the area anew for
  // another tab, so no scroll position is carried over.
  return (
    <MainShell
      heading={own?.fillsMain ? settingsTabLabel(tab) : null}
      storageKey="settings:sidebar"
      sidebarClass={APP_LIST_BACKGROUND}
      mainClass="flex flex-col"
      sidebar={<SettingsSidebar activeTab={tab} onPick={(picked) => void askThenGo(settingsPath(picked))} />}
    >
      {own?.fillsMain ? (
        <div key={tab} className="grid min-h-0 flex-1 grid-cols-1 grid-rows-1">
          {panel}
        </div>
      ) : (
        <div key={tab} className="min-h-0 flex-1 overflow-y-auto">
          <div className="flex min-h-full flex-col gap-6 px-8 py-6">
            {!own?.ownHeading && <PanelHeading address={address} tab={tab} />}
            {panel}
          </div>
        </div>
      )}
    </MainShell>
  );
}

/**
 * The boundary is around the panel alone, so the sidebar and the heading stay while a panel loads.
 * It has no fallback, so the place is empty meanwhile.
 */
function PanelSlot({ panel: Panel }: { panel: ComponentType }) {
  return (
    <Suspense>
      <Panel />
    </Suspense>
  );
}

function EmptyTab() {
  return <StatusText className="m-auto">{SETTINGS_TAB_NOT_OPEN}</StatusText>;
}

export function PanelHeading({ address, tab }: { address: SettingsPageAddress; tab: SettingsTab }) {
  return address.kind === 'drive-picker' ? (
    <PanelCrumbs tab={tab} view={CREDENTIAL_DRIVE_PICKER_LABEL} />
  ) : (
    <h1 className={PANEL_TITLE_CLASS}>{settingsTabLabel(tab)}</h1>
  );
}
