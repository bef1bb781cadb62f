import type { ChatConfig } from '@velmora/core/conversation/chat-config';
import type { PageServices } from '@velmora/sync/web/create-page-services';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

/** Shows the number of unread messages on the program's taskbar button while the page is open, in every app. */
export async function keepTaskbarCount(
  page: PageServices,
  config: ChatConfig,
  taskbar: VelmoraDesktop['taskbar'],
): Promise<void> {
  try {
    const { startTaskbarCount } = await import('@velmora/hooks/conversation/taskbar/start-taskbar-count');
    await startTaskbarCount({ config, taskbar, openReader: page.localChatStore });
  } catch (error) {
    console.warn('[TaskbarCount] the watch did not start', error);
  }
}
