import type { AskToConfirm } from '@velmora/core/platform/platform-interfaces';
import { hasDialogs, nextMove } from '@velmora/core/web/leave/dialogs-of-page';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { recordOtherAction } from '@velmora/core/web/press/at-press';
import { writeAhead } from '@velmora/core/web/write-ahead';
import { asksForANewItem } from '../../new-item-request';
import type { ShellRouter } from '../create-shell-router';

export type GuardedNavigate = (to: string, options?: { state: unknown }) => Promise<void>;

/** For navigations that the client starts by itself. They first ask about unsaved work, like those of the rail. */
export function createGuardedNavigate(
  router: Pick<ShellRouter, 'navigate' | 'state'>,
  askToConfirm: AskToConfirm,
): GuardedNavigate {
  return async (to, options) => {
    recordOtherAction();
    if (!(await pageUnsavedWork.mayLeave({ to }, askToConfirm))) return;
    nextMove.isFromOutside = to.split(/[?#]/, 1)[0] !== router.state.location.pathname;
    // What the person types next is meant for the new page.
    const isOldBox = nextMove.isFromOutside || !hasDialogs();
    if (options && asksForANewItem(options.state) && navigator.onLine) writeAhead();
    else if (isOldBox && document.activeElement instanceof HTMLElement) document.activeElement.blur();
    // oxlint-disable-next-line velmora/late-move -- the wait was for the person's own answer.
    await router.navigate(to, { ...options, flushSync: true });
  };
}
