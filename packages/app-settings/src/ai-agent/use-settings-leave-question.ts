import { SETTINGS_LEAVE_QUESTION } from '@velmora/core/ai-agent/settings/lists/list-words';
import { listPageAt } from '@velmora/core/settings/settings-address';
import { useFormsUnsaved } from '@velmora/hooks/shared/use-forms-unsaved';
import { useLeaveQuestion } from '@velmora/shell/frame/leave-question/use-leave-question';

/** Asks before a move away from `path` takes unsaved changes with it. */
export function useSettingsLeaveQuestion(path: string) {
  const { hasUnsaved, losesWork, reportUnsaved, askBeforeMove } = useFormsUnsaved(path, leavesTheForm);
  const { mayLeave } = useLeaveQuestion({ hasUnsaved, losesWork, question: SETTINGS_LEAVE_QUESTION });
  return { askBeforeMove: (to: string) => askBeforeMove(to, mayLeave), reportUnsaved };
}

/** The draft lives in the form, so another pane of the same row loses nothing. */
function leavesTheForm(path: string, to: string): boolean {
  const [from, next] = [listPageAt(path), listPageAt(to)];
  return from?.tab !== next?.tab || from?.rowId !== next?.rowId;
}
