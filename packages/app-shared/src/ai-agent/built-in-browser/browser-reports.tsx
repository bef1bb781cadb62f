/*
 * Turns the state of the open conversation into calls on the built-in browser, through components
 * that draw nothing. `BrowserReports` decides whether there is anything to report to, and mounts
 * one child for each concern. The Takeover and work reports are effects that come in pairs: the
 * effect announces a start, and its cleanup announces the end. Because of that, leaving the
 * conversation, which changes or unmounts the children, also sends the matching end.
 */
import { useEffect } from 'react';

import type { ToolApprovalRequest } from '@velmora/core/ai-agent/approval/tool-approval';
import { whatTheAgentAsks } from '@velmora/core/ai-agent/built-in-browser/browser-words';
import type { PendingBrowserCard } from '@velmora/core/ai-agent/built-in-browser/pending-browser-card';
import { browserConversationId } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { BuiltInBrowser } from '@velmora/core/platform/built-in-browser';
import { tellBrowser } from '@velmora/hooks/ai-agent/built-in-browser/tell-browser';
import { useShowBrowserForQuestion } from '@velmora/hooks/ai-agent/built-in-browser/use-show-browser-for-question';
import { useBrowserComputerChoice } from '@velmora/hooks/ai-agent/built-in-browser/use-browser-computer-choice';
import { usePendingBrowserCard } from '@velmora/hooks/ai-agent/built-in-browser/use-pending-browser-card';
import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useAiToolApproval } from '@velmora/hooks/ai-agent/chat/approval/use-ai-tool-approval';
import { useToolApprovalExpired } from '@velmora/hooks/ai-agent/chat/approval/use-tool-approval-expired';
import { useTaskPanel } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { useOptionalBuiltInBrowser, useOptionalThisComputer } from '@velmora/hooks/platform/platform-context';
import { useLatest } from '@velmora/hooks/shared/use-latest';

interface ReportProps {
  conversationId: string;
  builtInBrowser: BuiltInBrowser;
}

/**
 * Renders nothing. On the computer that runs the browser of the open conversation, it brings that browser to the front
 * for a question about it, and tells it when the agent works or waits for a Takeover, and when that ends or the person
 * leaves.
 */
export function BrowserReports() {
  const builtInBrowser = useOptionalBuiltInBrowser();
  const conversationId = useAiChat(browserConversationId);
  const isHere = useBrowserComputerChoice(useOptionalThisComputer()).place === 'here';

  // The conditions are checked here and not in the children, so that when one stops holding, the
  // children unmount and their cleanups tell the browser that the Takeover or the work has ended.
  if (!builtInBrowser || conversationId === null || !isHere) return null;

  return (
    <>
      <ShowForQuestion conversationId={conversationId} builtInBrowser={builtInBrowser} />
      <ReportTakeover conversationId={conversationId} builtInBrowser={builtInBrowser} />
      <ReportWork conversationId={conversationId} builtInBrowser={builtInBrowser} />
    </>
  );
}

function ShowForQuestion({ conversationId, builtInBrowser }: ReportProps) {
  useShowBrowserForQuestion(builtInBrowser, conversationId);
  return null;
}

function ReportTakeover(props: ReportProps) {
  const card = usePendingBrowserCard();
  // The pending card may have no Takeover, or may belong to another conversation than the one
  // reported on. In both cases nothing is mounted, and a report that was running ends.
  if (!card?.takeover || card.message.conversation_id !== props.conversationId) return null;

  // Keyed by the message, so a Takeover asked for in another message starts with fresh hooks and
  // is announced on its own, even if `waits` would be true for both.
  return <ReportTakeoverOf key={card.message.id} {...props} {...card} takeover={card.takeover} />;
}

/** While a Takeover waits, the Agent Cursor is hidden, so that the person's own mouse reaches the page. */
function ReportTakeoverOf({
  conversationId,
  builtInBrowser,
  message,
  expiresAtMs,
  takeover,
  tabId,
}: ReportProps & PendingBrowserCard & { takeover: ToolApprovalRequest }) {
  const { parts } = useAiChatStores();
  const { decision, canDecide } = useAiToolApproval(message, false);
  const isExpired = useToolApprovalExpired(expiresAtMs);
  // Three things end the wait: a decision, the expiry, and losing the ability to decide. Whichever
  // comes first turns this false and triggers the cleanup below.
  const waits = decision === null && !isExpired && canDecide;
  // This object is new on each render. As a direct dependency of the effect it would end the
  // Takeover and announce it again each time, so the effect reads it through `notice` at the
  // moment the wait begins.
  const notice = useLatest({ conversationId, messageId: message.id, words: whatTheAgentAsks(takeover) });

  useEffect(() => {
    if (!waits) return undefined;

    // `tabId` is left out of the call when it is null, rather than passed as null.
    tellBrowser(builtInBrowser.takeoverWaits({ conversationId, ...(tabId !== null && { tabId }) }));
    parts.showTakeoverNotification?.(notice.read());
    return () => tellBrowser(builtInBrowser.takeoverEnds(conversationId));
  }, [waits, builtInBrowser, conversationId, tabId, parts, notice]);

  return null;
}

/** The browser shows a frame around the agent's page while the agent works. */
function ReportWork({ conversationId, builtInBrowser }: ReportProps) {
  const working = useTaskPanel((state) => state.working);

  useEffect(() => {
    if (!working) return undefined;

    // A change of conversation while `working` stays true first runs the cleanup with the old id
    // and then this line with the new one, so each start has an end for the same conversation.
    tellBrowser(builtInBrowser.workGoesOn(conversationId));
    return () => tellBrowser(builtInBrowser.workEnds(conversationId));
  }, [working, builtInBrowser, conversationId]);

  return null;
}
