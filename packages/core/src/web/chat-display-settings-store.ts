import { createChatDisplaySettingsStore, FONT_SIZES } from '../conversation/chat-display-settings';
import { createBrowserLocalMemory } from './platform/browser-local-memory';

/** The page's one store, so that a choice in the settings applies at once in both chats. */
export const chatDisplaySettingsStore = createChatDisplaySettingsStore({
  ...createBrowserLocalMemory(),
  applyFontSize(size) {
    for (const [value, { rootClass }] of Object.entries(FONT_SIZES)) {
      document.documentElement.classList.toggle(rootClass, value === size);
    }
  },
});
