import { SETTINGS_LEAVE_QUESTION } from '@velmora/core/ai-agent/settings/lists/list-words';
import { listPageAt } from '@velmora/core/settings/settings-address';
import { useFormsUnsaved } from '@velmora/hooks/shared/use-forms-unsaved';
import { useMayLeave } from '@velmora/hooks/shared/use-may-leave';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';

/** Asks before a move away from `path` takes unsaved changes with it. */
export function useSettingsLeaveQuestion(path: string) {
  const { hasUnsaved, losesWork, reportUnsaved, askBeforeMove } = useFormsUnsaved(path, leavesTheForm);
  const mayLeave = useMayLeave();
  useUnsavedForm({ hasUnsaved, losesWork, question: SETTINGS_LEAVE_QUESTION });
  return { askBeforeMove: (to: string) => askBeforeMove(to, async (next) => mayLeave(next)), reportUnsaved };
}

/** The draft lives in the form, so another pane of the same row loses nothing. */
function leavesTheForm(path: string, to: string): boolean {
  const [from, next] = [listPageAt(path), listPageAt(to)];
  return from?.tab !== next?.tab || from?.rowId !== next?.rowId;
}
