/*
 * Connects the point usage section to its store and keeps that store following the open
 * conversation for as long as this is mounted.
 */
import { useLayoutEffect } from 'react';

import { useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useModelWords } from '@velmora/hooks/ai-agent/chat/page/use-model-words';
import { followPointUsage } from '@velmora/hooks/ai-agent/chat/side-panel/follow-point-usage';
import { usePointUsage } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';

import { PointUsageSection } from './point-usage-section';

export function AiPointUsage() {
  const stores = useAiChatStores();
  const usage = usePointUsage((state) => state.usage);
  const failed = usePointUsage((state) => state.failed);
  const needsConnection = usePointUsage((state) => state.needsConnection);
  const modelWords = useModelWords();

  // This runs before the paint, so that neither the previous conversation's numbers nor the empty state flash.
  useLayoutEffect(() => followPointUsage(stores), [stores]);

  return (
    <PointUsageSection
      usage={usage}
      failed={failed}
      readAgain={() => {
        // The id is read at the click and not during the render, so the new attempt is for the
        // conversation that the store holds by then. Without a conversation there is nothing to
        // read, and the click does nothing.
        const { conversationId, load } = stores.pointUsage.getState();
        if (conversationId !== null) void load(conversationId);
      }}
      needsConnection={needsConnection}
      modelWords={modelWords}
    />
  );
}
