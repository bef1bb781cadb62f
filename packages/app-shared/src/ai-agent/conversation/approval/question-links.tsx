/*
 * Leads the person to questions that still wait for an answer in the open conversation. Both
 * components take the waiting questions of that conversation and call `useShowQuestion`'s function
 * with the one they found; they differ in which question they pick.
 */
import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useQuestionsIn, useShowQuestion } from '@velmora/hooks/ai-agent/chat/approval/use-waiting-questions';
import { useAiMessages } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import type { ReactNode } from 'react';

export interface SubtaskQuestionLinkProps {
  subtaskId: string | undefined;
  children: ReactNode;
}

/** If the Subtask waits for an answer of the person, makes `children` a button that leads to the question's card. */
export function SubtaskQuestionLink({ subtaskId, children }: SubtaskQuestionLinkProps) {
  const questions = useQuestionsIn(useAiChat((state) => state.activeConversation?.id ?? null));
  const show = useShowQuestion();
  // Without a `subtaskId` no search is made. A question that has no subtask either would otherwise
  // match, since undefined equals undefined.
  const question = subtaskId && questions.find((each) => each.subtaskId === subtaskId);
  // The children are returned unwrapped, so the caller's text looks the same as without this
  // component.
  if (!question) return children;
  return (
    <Button variant="link" className="p-0 text-left whitespace-normal" onClick={() => show(question)}>
      {children}
    </Button>
  );
}

/** Keeps a question in reach that newer messages have pushed up. */
export function EarlierQuestionLine() {
  const questions = useQuestionsIn(useAiChat((state) => state.activeConversation?.id ?? null));
  const newestId = useAiMessages((state) => state.messages.at(-1)?.id);
  const show = useShowQuestion();
  // Takes the first question that is not in the newest message. With questions in messages 3 and 7
  // and the newest being 7, the line shows the one in 3. If the only question is in 7, there is no
  // line.
  const question = questions.find(({ messageId }) => messageId !== newestId);
  if (!question) return null;
  return (
    <p
      role="status"
      className="mb-1.5 flex items-center gap-2 rounded-md bg-warning-wash px-3 text-sm text-warning-ink"
    >
      <Icon name="clock" />
      <span className="min-w-0 grow truncate">{question.words}</span>
      <Button variant="link" onClick={() => show(question)}>
        查看
      </Button>
    </p>
  );
}
