/*
 * Chooses the heading above a settings panel from the kind of address: the drive picker is a
 * screen within a tab, so its heading links back to the tab, and other addresses show the plain
 * tab name.
 */
import { PANEL_TITLE_CLASS } from '@velmora/core/layout/tab-rail-look';
import type { SettingsPageAddress } from '@velmora/core/settings/settings-address';
import { type SettingsTab, settingsTabLabel } from '@velmora/core/settings/settings-tabs';
import { CREDENTIAL_DRIVE_PICKER_LABEL } from '@velmora/core/settings/settings-words';
import { PanelCrumbs } from './panel-crumbs';

export function PanelHeading({ address, tab }: { address: SettingsPageAddress; tab: SettingsTab }) {
  return address.kind === 'drive-picker' ? (
    <PanelCrumbs tab={tab} view={CREDENTIAL_DRIVE_PICKER_LABEL} />
  ) : (
    <h1 className={PANEL_TITLE_CLASS}>{settingsTabLabel(tab)}</h1>
  );
}
