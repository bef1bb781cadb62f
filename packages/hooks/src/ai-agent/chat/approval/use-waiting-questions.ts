import { unansweredOf, type WaitingQuestion } from '@velmora/core/ai-agent/approval/waiting-question';
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { usePageServices } from '../../../page/page-services-context';
import { useAiChat, useAiChatStores } from '../ai-chat-context';

/** The questions of the agent that wait for the person's answer in one conversation, oldest first. */
export function useQuestionsIn(conversationId: string | null): readonly WaitingQuestion[] {
  const state = useStore(usePageServices().waitingQuestions);
  return unansweredOf(state).filter((question) => question.conversationId === conversationId);
}

/** Returns a function that scrolls to the card of a question, as soon as its conversation is open. */
export function useShowQuestion(): (question: WaitingQuestion) => void {
  const { waitingQuestions } = usePageServices();
  return (wanted) => waitingQuestions.setState({ wanted });
}

/** Scrolls to the card of the question that the person wants to see. */
export function useWantedQuestion(): void {
  const { chat } = useAiChatStores();
  const { waitingQuestions } = usePageServices();
  const wanted = useStore(waitingQuestions, (state) => state.wanted);
  const openId = useAiChat((state) => state.activeConversation?.id);
  useEffect(() => {
    if (!wanted || wanted.conversationId !== openId) return;
    waitingQuestions.setState({ wanted: null });
    chat.getState().showMessageOnOpen(openId, wanted.messageId);
  }, [chat, waitingQuestions, wanted, openId]);
}
