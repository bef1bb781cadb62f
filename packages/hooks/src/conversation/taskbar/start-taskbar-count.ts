/*
 * Connects the count of unread messages to the taskbar. It waits for the reader, starts the watch,
 * and turns each reported count into a label and an image for the icon. If the reader cannot be
 * opened, the returned promise rejects and no watch is started.
 */
import { taskbarCountLabel } from '@velmora/core/conversation/alerts/taskbar-count';
import type { ChatConfig } from '@velmora/core/conversation/chat-config';
import { drawTaskbarBadge } from '@velmora/core/web/notification/taskbar-badge';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { watchTaskbarCount } from './watch-taskbar-count';

export interface TaskbarCountParts {
  config: Pick<ChatConfig, 'currentUserId'>;
  openReader(): Promise<LocalChatReader>;
  taskbar: { show(shown: { count: number; label: string | null; image: string | null }): Promise<void> };
}

/** Shows the number of unread messages on the program's icon in the taskbar. Resolves to the function that stops it. */
export async function startTaskbarCount(parts: TaskbarCountParts): Promise<() => void> {
  const { config, taskbar } = parts;
  return watchTaskbarCount({
    reader: await parts.openReader(),
    config,
    onCount(count) {
      const label = taskbarCountLabel(count);
      // Nobody awaits this promise, so a failure is logged here and the watch goes on.
      taskbar.show({ count, label, image: drawTaskbarBadge(label) }).catch((error: unknown) => {
        console.warn('[TaskbarCount] the count was not shown', error);
      });
    },
  });
}
