import { isFreeEscape } from '@velmora/core/web/keyboard/escape-key';
import { useMediaQuery } from './use-media-query';
import { usePageKeys } from './use-page-keys';

/** On a phone, Escape closes a panel that covers the page there. In a wide window, the panel is beside the page. */
export function usePhoneEscape(close: () => void, isOpen: boolean): void {
  const isPhone = useMediaQuery('(width < 48rem)');
  usePageKeys(
    (event) => {
      if (!isFreeEscape(event)) return;
      event.preventDefault();
      close();
    },
    { isOn: isOpen && isPhone },
  );
}
