/*
 * Shows the browser's own confirm and alert boxes and asks for the keyboard back after each. Both
 * boxes block the page until they are closed, so the request goes out only then.
 */
import type { AlertBox, AskToConfirm } from '@velmora/core/platform/platform-interfaces';
import {
  createBrowserAskToConfirm,
  wordsOfSystemBox,
} from '@velmora/core/web/platform/browser-ask-to-confirm';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

/**
 * Parameters of this type are not called `window`, because the functions below need the global one
 * for the boxes.
 */
type OwnWindow = Pick<VelmoraDesktop['window'], 'regainKeyboard'>;

/** After a box of the operating system, the page does not get the keyboard back by itself. */
function regainKeyboard(bridgeWindow: OwnWindow): void {
  bridgeWindow
    .regainKeyboard()
    .catch((error: unknown) => console.warn('[window] the keyboard was not regained:', error));
}

export const systemAskToConfirm = (bridgeWindow: OwnWindow): AskToConfirm =>
  createBrowserAskToConfirm((question) => {
    const isConfirmed = window.confirm(question);
    // Not awaited, so the person's answer is returned without delay.
    regainKeyboard(bridgeWindow);
    return isConfirmed;
  });

export const systemAlertBox = (bridgeWindow: OwnWindow): AlertBox => ({
  tell(words) {
    window.alert(wordsOfSystemBox(words));
    regainKeyboard(bridgeWindow);
  },
});
