import { useSiteFileDownload } from '@velmora/hooks/platform/platform-context';
import { safeLinkAddress } from '@velmora/core/markdown/safe-link-address';
import type { ReactNode } from 'react';

export interface DownloadLinkProps {
  address: string;
  name: string;
  className: string;
  children: ReactNode;
}

/** Saves a file the way the client does. It is a real link, so that its address can be copied. */
export function DownloadLink({ address, name, className, children }: DownloadLinkProps) {
  const download = useSiteFileDownload();
  return (
    <a
      // In an old file message, the address is whatever the sender's client sent, so it may be unsafe.
      href={safeLinkAddress(address)}
      className={className}
      onClick={(event) => {
        event.preventDefault();
        void download.saveAddress({ address, name });
      }}
    >
      {children}
    </a>
  );
}
