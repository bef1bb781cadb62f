import {
  PANEL_TITLE_CLASS,
  PANEL_TITLE_CRUMB_CLASS,
  PANEL_TITLE_SEPARATOR,
} from '@velmora/core/layout/tab-rail-look';
import type { SettingsPageAddress } from '@velmora/core/settings/settings-address';
import { settingsPath, type SettingsTab, settingsTabLabel } from '@velmora/core/settings/settings-tabs';
import { CREDENTIAL_DRIVE_PICKER_LABEL } from '@velmora/core/settings/settings-words';
import { useLinkClickHandler } from 'react-router';

export function PanelHeading({ address, tab }: { address: SettingsPageAddress; tab: SettingsTab }) {
  const label = settingsTabLabel(tab);
  if (address.kind !== 'drive-picker') return <h1 className={PANEL_TITLE_CLASS}>{label}</h1>;

  return (
    <h1 className={PANEL_TITLE_CLASS}>
      <Crumb to={settingsPath(tab)} label={label} />
      {PANEL_TITLE_SEPARATOR}
      {CREDENTIAL_DRIVE_PICKER_LABEL}
    </h1>
  );
}

/** Not the router's `Link`: its prefetching code would join the router in the first load. */
function Crumb({ to, label }: { to: string; label: string }) {
  const follow = useLinkClickHandler(to);
  return (
    <a href={to} onClick={follow} className={PANEL_TITLE_CRUMB_CLASS}>
      {label}
    </a>
  );
}
