import { logError } from '@velmora/core/http/log-error';
import { fireFocusedChange } from '@velmora/core/web/keyboard/fire-focused-change';
import { useEffect, useLayoutEffect, useState } from 'react';
import { useHttpClient } from '../../http/http-client-context';
import { useAskBeforeLeaving, useSendOnPageLeave } from '../../live-body/page-leave-scope';
import { backgroundSenderOf } from '../../live-body/use-background-sender';
import { usePageServices } from '../../page/page-services-context';
import { useConnectivity } from '../../platform/connectivity-context';
import { useUnsavedForm } from '../../shared/use-unsaved-work';
import { saveAgainWhileFailed } from './save-again-while-failed';
import { unsavedRowsOf } from '../unsaved-rows/unsaved-rows';
import { followingRowModal, type RowModalInput } from './following-row-modal';
import type { RowModal } from './row-modal';

/**
 * Creates the state of a dialog while it is mounted, and sends the last changes when the page is closed. Use a new
 * React key each time a row is opened, but not the row's id, because a new row gets one while the person is typing.
 */
export function useRowModal(input: RowModalInput): RowModal {
  const http = useHttpClient();
  const page = usePageServices();
  const connectivity = useConnectivity();
  const [{ modal, follow }] = useState(() =>
    followingRowModal(input, { http, unsaved: unsavedRowsOf(page) }),
  );
  useLayoutEffect(() => follow(input));
  useAskBeforeLeaving(modal.leaveMayLose);
  // Only what a required card keeps from being saved would be lost. Everything else is still sent after the dialog was
  // closed.
  useUnsavedForm({ hasUnsaved: modal.holdsWordsBack });
  useSendOnPageLeave((going) => {
    fireFocusedChange();
    return going ? modal.saves.startEverything() : modal.saves.flushEverything();
  });

  useEffect(() => {
    modal.open();
    return () => {
      const sent = modal.sendLastChanges();
      // The window asks before it closes until the last saves have ended.
      backgroundSenderOf(page).sendLater({
        queueName: `row-box:${modal.creation.rowId()}`,
        send: () => sent.catch((error) => logError('A closed row could not send its edits', error)),
      });
    };
  }, [modal, page]);
  useEffect(() => saveAgainWhileFailed(modal, connectivity), [modal, connectivity]);
  return modal;
}
