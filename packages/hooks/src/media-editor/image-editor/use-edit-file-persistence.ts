/*
 * Connects the saving of designs, the undo history and the list of designs to the life of the
 * component that shows the editor. `useEditFiles` creates the three once and lets them share one
 * persistence. While the component is mounted, the persistence runs and loaded data resets the
 * history.
 */
import { LEAVE_UNSAVED_DESIGN } from '@velmora/core/media-editor/image-editor/edit-file-words';
import { createListeners } from '@velmora/core/async/listeners';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useEffect, useState } from 'react';
import { useHttpClient } from '../../http/http-client-context';
import { useBackgroundSender } from '../../live-body/use-background-sender';
import { usePageServices } from '../../page/page-services-context';
import { useAskToConfirm, useLocalMemory } from '../../platform/platform-context';
import { useUnsavedWork } from '../../shared/use-unsaved-work';
import type { Notify } from '../frame/media-editor-notify';
import { createEditFileList, type EditFileList } from './edit-file-list';
import { createEditFilePersistence, type EditFilePersistence } from './edit-file-persistence';
import type { EditorHistory } from './editor-history';
import type { ImageEditorStore } from './image-editor-state';
import { useEditorHistory } from './use-editor-history';

/**
 * Shared by the editors of one page, so that their saves go through the same queue, also when one
 * editor closes and another opens.
 */
const designSavesOf = oncePerPage(() => ({ inTurn: createOneAfterAnother(), starts: createListeners() }));

/** Creates what saves the designs of one open editor. `useEditFiles` starts it. */
function useEditFilePersistence(editor: ImageEditorStore, notify: Notify): EditFilePersistence {
  const http = useHttpClient();
  const memory = useLocalMemory();
  const askToConfirm = useAskToConfirm();
  const saves = designSavesOf(usePageServices());
  const { hasSignedOut } = useBackgroundSender();
  // The initial function of `useState` keeps one persistence for the life of the component. A
  // `notify` or `editor` passed at a later render is not picked up.
  const [persistence] = useState(() =>
    createEditFilePersistence({
      http,
      memory,
      editor,
      notify,
      askToConfirm,
      ...saves,
      signOutHasBegun: hasSignedOut,
    }),
  );
  return persistence;
}

export interface EditFiles {
  persistence: EditFilePersistence;
  history: EditorHistory;
  editFiles: EditFileList;
}

/** Opens the person's last design and saves its changes. Also provides undo and the list of designs. */
export function useEditFiles(editor: ImageEditorStore, notify: Notify): EditFiles {
  const http = useHttpClient();
  const persistence = useEditFilePersistence(editor, notify);
  const history = useEditorHistory({ editor, ...persistence });
  const [editFiles] = useState(() =>
    createEditFileList({ http, editor, history: history.getState(), persistence }),
  );

  useEffect(() => {
    // Listening begins before `start`, so that the history does not miss a load. The cleanup goes
    // in reverse order.
    const stopListening = persistence.onDataLoaded(history.getState().initialize);
    const stop = persistence.start();
    return () => {
      stop();
      stopListening();
    };
  }, [persistence, history]);

  // Both entries try to write the draft. The person is asked only if that fails.
  useUnsavedWork({
    // The device stores only one draft. If it belongs to another window, it is not overwritten, so the person is asked.
    questionBefore: () => (persistence.writeDraft() ? null : LEAVE_UNSAVED_DESIGN),
    store: persistence.writeDraft,
  });

  return { persistence, history, editFiles };
}
