import { notificationBody, notificationTitle } from '@velmora/core/conversation/alerts/message-alert';
import type { NamedAgent } from '@velmora/core/conversation/chat-agents';
import type { Message } from '@velmora/core/conversation/message';
import { senderKindOf } from '@velmora/core/conversation/sender-types';
import { tellScreenReader } from '@velmora/core/web/tell-screen-reader';
import { useEffect, useRef } from 'react';

export interface ShownMessages {
  messages: readonly Message[];
  loading: boolean;
  conversationId: string | undefined;
  currentUserId: string;
  agents: readonly NamedAgent[];
  /** True for a message of somebody whom the person has blocked. */
  isHidden?(message: Message): boolean;
}

/** Tells a screen reader what others write in the open conversation. */
export function useSpokenMessages(shown: ShownMessages): void {
  const { messages, loading, conversationId, currentUserId, agents, isHidden } = shown;
  const last = useRef<{ conversationId: string | undefined; heard: string } | null>(null);
  const newest = messages.at(-1);
  const isQuiet = !newest || isOwn(newest, currentUserId) || isUnfinished(newest) || isHidden?.(newest);

  useEffect(() => {
    if (loading) return;
    const before = last.current?.conversationId === conversationId ? last.current : null;
    if (isQuiet) {
      last.current = before ?? { conversationId, heard: '' };
      return;
    }
    const words = `${notificationTitle(newest, agents)}：${notificationBody(newest, LONGEST)}`;
    // A question of the agent gets another id when its reply is saved.
    const heard = isQuestion(newest) ? words : `${newest.realId ?? newest.id} ${words}`;
    // The first reply of a new conversation may be there before the conversation was ever shown without it.
    const isNews = before !== null || newest.realId !== undefined;
    const isHeard = heard === last.current?.heard;
    last.current = { conversationId, heard };
    if (isNews && !isHeard) tellScreenReader(words);
  }, [newest, isQuiet, loading, conversationId, agents]);
}

const LONGEST = 1000;

const isOwn = (message: Message, personId: string) =>
  senderKindOf(message) === 'member' && message.sender_id === personId;

const isQuestion = ({ toolApproval }: Message) => toolApproval?.status === 'pending';

const isUnfinished = (message: Message) =>
  Boolean(message.isTyping || message.isThinking || message.replyParts) && !isQuestion(message);
