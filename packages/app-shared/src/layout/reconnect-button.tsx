/*
 * Offers a button that checks the connection on request and tells the person if there still is
 * none. Success is not announced here: the parent is expected to stop rendering the button once
 * its own connectivity state changes.
 */
import { cn } from '@velmora/core/look/cn';
import { RECONNECT_WORDS } from '@velmora/core/layout/reconnect-words';
import { OFFLINE_READ_ONLY_WORDS } from '@velmora/core/platform/offline-words';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { recheckConnection } from '@velmora/core/platform/recheck-connection';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useState } from 'react';

/**
 * Replaces what needs the site while the device is offline, and checks the connection again. Render it only while
 * offline.
 */
export function ReconnectButton({ connectivity }: { connectivity: Connectivity }) {
  // True from the press until the answer. It disables the button, so that a second press cannot
  // start another check, and it spins the icon.
  const [isChecking, setIsChecking] = useState(false);
  // Without workspace services there is no toast, and a failed check then ends silently.
  const toast = useWorkspaceServices()?.toast;

  const check = async () => {
    setIsChecking(true);
    const isOnline = await recheckConnection(connectivity);
    setIsChecking(false);
    if (!isOnline) toast?.show({ title: RECONNECT_WORDS.stillOffline });
  };

  return (
    <Tooltip content={OFFLINE_READ_ONLY_WORDS}>
      <IconButton
        label={RECONNECT_WORDS.button}
        data-test="reconnect-button"
        tone="warning"
        disabled={isChecking}
        aria-busy={isChecking}
        onClick={check}
        className="text-warning-ink disabled:cursor-wait"
      >
        <Icon name="reconnect" className={cn(isChecking && 'animate-spin')} />
      </IconButton>
    </Tooltip>
  );
}
