import {
  PANEL_TITLE_CLASS,
  PANEL_TITLE_CRUMB_CLASS,
  PANEL_TITLE_SEPARATOR,
} from '@velmora/core/layout/tab-rail-look';
import type { SettingsPageAddress } from '@velmora/core/settings/settings-address';
import { settingsPath, type SettingsTab, settingsTabLabel } from '@velmora/core/settings/settings-tabs';
import { CREDENTIAL_DRIVE_PICKER_LABEL } from '@velmora/core/settings/settings-words';
import { Link } from 'react-router';

export function PanelHeading({ address, tab }: { address: SettingsPageAddress; tab: SettingsTab }) {
  const label = settingsTabLabel(tab);
  if (address.kind !== 'drive-picker') return <h1 className={PANEL_TITLE_CLASS}>{label}</h1>;

  return (
    <h1 className={PANEL_TITLE_CLASS}>
      <Link to={settingsPath(tab)} className={PANEL_TITLE_CRUMB_CLASS}>
        {label}
      </Link>
      {PANEL_TITLE_SEPARATOR}
      {CREDENTIAL_DRIVE_PICKER_LABEL}
    </h1>
  );
}
