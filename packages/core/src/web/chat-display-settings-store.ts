import { createChatDisplaySettingsStore, FONT_SIZES } from '../conversation/chat-display-settings';
import { createBrowserLocalMemory } from './platform/browser-local-memory';

/** The only store of the page, so that a change in the settings takes effect at once in all chat apps. */
export const chatDisplaySettingsStore = createChatDisplaySettingsStore({
  ...createBrowserLocalMemory(),
  applyFontSize(size) {
    for (const [value, { rootClass }] of Object.entries(FONT_SIZES)) {
      document.documentElement.classList.toggle(rootClass, value === size);
    }
  },
});
