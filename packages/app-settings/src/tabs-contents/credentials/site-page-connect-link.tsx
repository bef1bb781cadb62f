import { SitePageLink } from '@velmora/app-shared/credentials/site-page-link';
import { PAGE_CONNECT_LABEL, SITE_CONNECT_PATH } from '@velmora/core/credentials/account-connection';

/** The link 「＋ 連結粉專」, for clients that do not run on the site's own pages. */
export function SitePageConnectLink({ onFollow }: { onFollow(): void }) {
  return (
    <SitePageLink path={SITE_CONNECT_PATH} onFollow={onFollow}>
      {PAGE_CONNECT_LABEL}
    </SitePageLink>
  );
}
