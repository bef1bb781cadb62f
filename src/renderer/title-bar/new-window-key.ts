import { listenToPageKeys } from '@velmora/core/web/keyboard/page-keys';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';
import type { ClientPlatform } from '../../shared/client-platform';
import type { FileMenuItem } from '../../shared/page-menu-actions';

type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'shiftKey' | 'altKey'>;

/** Whether the key is Ctrl+Shift+N, or Cmd+Shift+N on macOS. */
export function isNewWindowKey(event: KeyPress, platform: ClientPlatform): boolean {
  const [main, other] =
    platform === 'macos' ? [event.metaKey, event.ctrlKey] : [event.ctrlKey, event.metaKey];
  return main && !other && event.shiftKey && !event.altKey && event.key.toLowerCase() === 'n';
}

/** The page must handle this key, because the native menus that show it only exist while they are open. */
export function useNewWindowKey(
  pageActions: () => readonly FileMenuItem[],
  platform: ClientPlatform,
  onNewWindow: () => void,
): void {
  const latest = useLatest({ pageActions, onNewWindow });
  useEffect(() => {
    const handle = (event: KeyboardEvent) => {
      const { pageActions: offered, onNewWindow: openWindow } = latest.read();
      if (!isNewWindowKey(event, platform) || !offered().includes('newWindow')) return;
      event.preventDefault();
      if (!event.repeat) openWindow();
    };
    return listenToPageKeys('keydown', handle, { within: 'everywhere', capture: true });
  }, [latest, platform]);
}
