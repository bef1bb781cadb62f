import type { Conversation } from '@velmora/core/conversation/conversation';
import { customerProfileWarning } from '@velmora/core/conversation/customer';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useEffect } from 'react';
import { usePageServices } from '../../page/page-services-context';
import type { ConversationListStore } from '../visit/conversation-list-store';

/** Warns once for each customer whose name the platform does not provide. */
export function createExternalProfileWarning(warn: (text: string) => void) {
  const warnedIds = new Set<string>();
  return {
    check(conversations: readonly Conversation[]): void {
      for (const conversation of conversations) {
        const text = !warnedIds.has(conversation.id) && customerProfileWarning(conversation);
        if (!text) continue;
        warnedIds.add(conversation.id);
        warn(text);
      }
    },
  };
}

export const pageExternalProfileWarning = oncePerPage(() =>
  createExternalProfileWarning((text) => console.warn(text)),
);

/** Subscribes to the list instead of using a selector, so that the caller is not drawn again when it changes. */
export function useCustomerProfileWarning(list: ConversationListStore): void {
  const warning = pageExternalProfileWarning(usePageServices());
  useEffect(() => {
    warning.check(list.getState().conversations);
    return list.subscribe((now, before) => {
      if (now.conversations !== before.conversations) warning.check(now.conversations);
    });
  }, [warning, list]);
}
