import { readSettingsAddress } from '@velmora/core/settings/settings-address';
import { Navigate, useLocation } from 'react-router';
import { SettingsPage } from './frame/settings-page';

/** The 設定 app, with the settings of the person and of their projects. The address alone decides what is shown. */
export default function SettingsApp() {
  const { pathname, search, hash } = useLocation();
  const address = readSettingsAddress(pathname);

  if (address.kind === 'none') return null;
  if (address.kind === 'redirect') return <Navigate replace to={address.to + search + hash} />;
  return <SettingsPage address={address} />;
}
