import {
  addressOfQuestion,
  unansweredOf,
  type WaitingQuestion,
} from '@velmora/core/ai-agent/approval/waiting-question';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useContext, useEffect, useState } from 'react';
import type { ToastService } from '../services/services';

export interface WaitingQuestionToastsProps {
  toast: ToastService;
  /** The current address. */
  path: string;
  navigate(to: string): void;
}

/** Tells the person in every app that the agent waits for their answer. One press leads to the question's card. */
export function WaitingQuestionToasts(props: WaitingQuestionToastsProps) {
  const page = useContext(PageServicesContext);
  const [removals] = useState(() => new Map<string, () => void>());
  const latest = useLatest(props);
  const { path } = props;

  useEffect(() => {
    if (!page) return;
    const { waitingQuestions } = page;
    const show = (question: WaitingQuestion) =>
      latest.read().toast.show({
        title: question.words,
        description: `AI 對話「${question.conversationTitle ?? '未命名'}」`,
        persistent: true,
        action: {
          label: '查看',
          run() {
            waitingQuestions.setState({ wanted: question });
            latest.read().navigate(addressOfQuestion(question));
          },
        },
      });
    const follow = () => {
      // The conversation itself shows what it waits for.
      const elsewhere = unansweredOf(waitingQuestions.getState()).filter(
        (question) => addressOfQuestion(question) !== path,
      );
      for (const question of elsewhere)
        if (!removals.has(question.messageId)) removals.set(question.messageId, show(question));
      for (const [id, remove] of removals) {
        if (elsewhere.some(({ messageId }) => messageId === id)) continue;
        remove();
        removals.delete(id);
      }
    };
    follow();
    return waitingQuestions.subscribe(follow);
  }, [page, path, removals, latest]);

  return null;
}
