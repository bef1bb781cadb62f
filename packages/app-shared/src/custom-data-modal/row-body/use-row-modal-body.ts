import type { Editor } from '@tiptap/core';
import { beginWhenReady } from '@velmora/core/async/begin-when-ready';
import type { BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import { bodyEditable } from '@velmora/core/custom-data/row/reader-row';
import { rowLabel } from '@velmora/core/custom-data/row/row-label';
import { bodyTextOf } from '@velmora/core/document/body-text';
import { messageForPerson } from '@velmora/core/http/failure-lines';
import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { useRowLiveBody } from '@velmora/hooks/custom-data/row-body/use-row-live-body';
import type { RowModal } from '@velmora/hooks/custom-data/row-modal/row-modal';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useEffect, useState } from 'react';
import { useOthersHere } from '../../collab/use-others-here';
import { useLostWordsToast } from '../../toast/use-lost-words-toast';
import { useRowBodyEditor } from './use-row-body-editor';

export type RowModalBodyScreen = ReturnType<typeof useRowModalBody>;

/**
 * The body of one Row Modal: its editor, its live connection and the people in it. `RowBody` shows it. Call this after
 * the modal was created, and before the modal's `open`, because the Default Value of a new row's 內容 waits for it.
 */
export function useRowModalBody(
  modal: Pick<RowModal, 'body' | 'bodyDrawn' | 'saves'>,
  readerRow: BoxRow,
  bodyShown: boolean,
  onEditorReady: (editor: Editor) => void,
) {
  const services = useWorkspaceServices();
  const { currentUser } = useWorkspacePage().pageData;
  const connectivity = services?.connectivity ?? ALWAYS_ONLINE;
  // A dialog that was opened offline keeps showing the copy on the device, even when the connection is back.
  const [openedOffline] = useState(() => !(connectivity.forRows ?? connectivity).isOnline());
  const [openedSaved] = useState(() => readerRow.id !== null);
  const editable = bodyEditable(readerRow) && !openedOffline;
  const socket = useSocketOfBox(openedOffline);
  const { editor, readBody, ready } = useRowBodyEditor(bodyShown);
  const [failed, setFailed] = useState({ read: false, save: false });
  const offerLostWords = useLostWordsToast();
  const cache = services?.rowBodyCache;

  const live = useRowLiveBody(modal.body, {
    socket,
    connectivity,
    keptCopy: openedOffline,
    person: currentUser,
    drawsBody: bodyShown,
    mayEdit: () => editable,
    readBody,
    bodyCopies: cache ? { cache, tableId: readerRow.custom_table_id } : null,
    onBodyReadFailed: () => setFailed((before) => ({ ...before, read: true })),
    onBodySaveFailed: (save) => setFailed((before) => ({ ...before, save })),
    onEditsLost: (error, body) =>
      offerLostWords({
        title: `「${rowLabel({ ...readerRow, title: modal.saves.title.store.getState().draft })}」的內容有修改沒有存起來`,
        reason: messageForPerson(error, '這筆資料已移除，或你已沒有編輯權限。'),
        words: body ? bodyTextOf(body) : '',
        copyLabel: '複製內容',
      }),
  });

  const { bodyDrawn } = modal;
  useEffect(() => bodyDrawn(bodyShown), [bodyDrawn, bodyShown]);

  return {
    editor,
    editable,
    parts: live.parts,
    buildFailed: live.buildFailed,
    isUndrawable: live.isUndrawable,
    adapter: live.adapter,
    bodyLoaded: live.bodyLoaded,
    /** The body of a new row does not have to be read. */
    isReading: openedSaved && !live.bodyLoaded && !live.isUndrawable,
    onDocChanged: live.onDocChanged,
    /** Everybody else who has the row open, followed by those who have just written in its body. */
    others: useOthersHere(live.presence, live.writers),
    bodyReadFailed: failed.read && !live.bodyLoaded,
    bodySaveFailed: failed.save,
    onReady: (next: Editor) => ready(next, { attach: live.attach, onReady: onEditorReady }),
  };
}

/**
 * Returns the page's live connection, which tells other windows of changes. It is undefined while it opens, and null if
 * there is none.
 */
function useSocketOfBox(isOffline: boolean): CollabSocket | null | undefined {
  const holder = useWorkspaceServices()?.socket;
  const [socket, setSocket] = useState(() => (isOffline || !holder ? null : (holder.current() ?? undefined)));
  useEffect(() => {
    if (socket !== undefined || !holder) return;
    return beginWhenReady(
      holder.ready(),
      (opened) => {
        setSocket(opened);
        return () => {};
      },
      // Without a live connection the body is still read and saved, but other windows show its changes later.
      () => setSocket(null),
    );
  }, [holder, socket]);
  return socket;
}
