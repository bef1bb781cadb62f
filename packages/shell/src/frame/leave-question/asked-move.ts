import type { AskToConfirm } from '@velmora/core/platform/platform-interfaces';
import { confirmLeave } from '@velmora/core/workspace/leave-question';
import { pressedOutside } from '@velmora/core/web/press/at-press';
import type { ShellServices } from '../../services/services';
import type { ShellRouter } from '../create-shell-router';

export type AskedMove = (to: string, options?: { state: unknown }) => Promise<void>;

/** For the moves that a client makes by itself. They ask the app on screen first, as those of the rail do. */
export function createAskedMove(
  router: Pick<ShellRouter, 'navigate'>,
  { leaveQuestions }: Pick<ShellServices, 'leaveQuestions'>,
  askToConfirm: AskToConfirm,
): AskedMove {
  return async (to, options) => {
    pressedOutside();
    if (await confirmLeave(leaveQuestions.current(), to, askToConfirm)) await router.navigate(to, options);
  };
}
