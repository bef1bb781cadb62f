import { answerLeave } from '@velmora/core/workspace/leave-question';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { LeaveQuestionContext } from '@velmora/shell/frame/leave-question/leave-question-context';
import { useCallback, useContext } from 'react';
import { useNavigate } from 'react-router';

/** Moves to an address of the program, after the Leave Question of whatever form is on screen. */
export function useAskThenGo(): (to: string) => Promise<void> {
  const navigate = useNavigate();
  const questions = useContext(LeaveQuestionContext);
  const { askToConfirm } = useContext(PlatformContext);

  return useCallback(
    async (to) => {
      const answer = askToConfirm ? answerLeave(questions?.current(), to, askToConfirm) : true;
      if (answer === true || (await answer)) await navigate(to);
    },
    [navigate, questions, askToConfirm],
  );
}
