import type { AskToConfirm } from '@velmora/core/platform/platform-interfaces';
import { hasDialogs, nextMove } from '@velmora/core/web/leave/dialogs-of-page';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { recordOtherAction } from '@velmora/core/web/press/at-press';
import { writeAhead } from '@velmora/core/web/write-ahead';
import { asksForANewItem } from '../../new-item-request';
import type { ShellRouter } from '../create-shell-router';

export type GuardedNavigate = (to: string, options?: { state: unknown }) => Promise<void>;

/**
 * Opens a page for a click outside of the current one, such as on a system notification or in a system menu. Asks about
 * unsaved work first.
 */
export function createGuardedNavigate(
  router: Pick<ShellRouter, 'navigate' | 'state'>,
  askToConfirm: AskToConfirm,
): GuardedNavigate {
  return async (to, options) => {
    recordOtherAction();
    if (!(await pageUnsavedWork.mayLeave({ to }, askToConfirm))) return;
    const opensOtherPage = to.split(/[?#]/, 1)[0] !== router.state.location.pathname;
    nextMove.isFromOutside = opensOtherPage;
    // What the person types next is meant for the new page, and not for the text box that has the focus now.
    const takesFocusAway = opensOtherPage || !hasDialogs();
    if (options && asksForANewItem(options.state) && navigator.onLine) writeAhead();
    else if (takesFocusAway && document.activeElement instanceof HTMLElement) document.activeElement.blur();
    // oxlint-disable-next-line velmora/late-move -- the wait was for the person's own answer.
    await router.navigate(to, { ...options, flushSync: true });
  };
}
