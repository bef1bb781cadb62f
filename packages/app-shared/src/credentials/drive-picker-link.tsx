import { CREDENTIAL_DRIVE_PICKER_LABEL } from '@velmora/core/settings/settings-words';
import { Button } from '@velmora/ui/button/button';
import type { MouseEvent } from 'react';

export interface DrivePickerLinkProps {
  /** The path in this program. */
  path: string;
  /** The address on the site. */
  address: string;
  onOpen?: (path: string) => void;
}

/** Without `onOpen`, it opens the site's page in a new window. */
export function DrivePickerLink({ path, address, onOpen }: DrivePickerLinkProps) {
  const openHere = (event: MouseEvent) => {
    const isPlain =
      event.button === 0 && !event.metaKey && !event.ctrlKey && !event.shiftKey && !event.altKey;
    if (!onOpen || !isPlain) return;
    event.preventDefault();
    onOpen(path);
  };
  return (
    <Button asChild variant="link">
      <a href={address} onClick={openHere} {...(!onOpen && { target: '_blank', rel: 'noopener noreferrer' })}>
        {CREDENTIAL_DRIVE_PICKER_LABEL}
      </a>
    </Button>
  );
}
