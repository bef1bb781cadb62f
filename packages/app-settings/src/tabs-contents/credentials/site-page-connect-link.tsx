import { SitePageLink } from '@velmora/app-shared/credentials/site-page-link';
import { PAGE_CONNECT_LABEL, SITE_CONNECT_PATH } from '@velmora/core/credentials/account-connection';

/** 「＋ 連結粉專」 where the client's pages are not the site's. */
export function SitePageConnectLink({ onFollow }: { onFollow(): void }) {
  return (
    <SitePageLink path={SITE_CONNECT_PATH} onFollow={onFollow}>
      {PAGE_CONNECT_LABEL}
    </SitePageLink>
  );
}
