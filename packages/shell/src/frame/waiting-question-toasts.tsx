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

/**
 * Tells the person in every app that the agent waits for their answer. One press leads to the question's card. Only the
 * newest question has a toast, because those of several tasks would cover the app.
 */
export function WaitingQuestionToasts(props: WaitingQuestionToastsProps) {
  const page = useContext(PageServicesContext);
  const [shown] = useState(() => ({ ids: '', remove: () => {} }));
  const latest = useLatest(props);
  const { path } = props;

  useEffect(() => {
    if (!page) return;
    const { waitingQuestions } = page;
    const show = (question: WaitingQuestion, others: number) =>
      latest.read().toast.show({
        title: question.words,
        description: `AI 對話「${question.conversationTitle ?? '未命名'}」${others > 0 ? `。另有 ${others} 件事在等你。` : ''}`,
        tone: 'warning',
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
      const ids = elsewhere.map(({ messageId }) => messageId).join();
      if (ids === shown.ids) return;
      shown.remove();
      const newest = elsewhere.at(-1);
      Object.assign(shown, { ids, remove: newest ? show(newest, elsewhere.length - 1) : () => {} });
    };
    follow();
    return waitingQuestions.subscribe(follow);
  }, [page, path, shown, latest]);

  return null;
}
