import { moveQuestion } from '@velmora/core/permission/move-question';
import type { PermissionFields } from '@velmora/core/permission/permission-answer';
import { maySaveDraft } from '@velmora/core/permission/permission-draft';
import { permissionReadsAt, savePermissions } from '@velmora/core/permission/permission-requests';
import { useEffect, useState } from 'react';
import { useHttpClient } from '../http/http-client-context';
import { useLatest } from '../shared/use-latest';
import { useOnPage } from '../shared/use-on-page';
import { createPermissionDraftStore } from './permission-draft-store';
import { usePermissionDraftState } from './use-permission-draft';
import { usePermissionSave } from './use-permission-save';

export interface PermissionWindowInput {
  /** Only that of the first draw counts: another thing takes another window. */
  address: string;
  onSaved: () => void;
  onClose: () => void;
}

export function usePermissionWindow(input: PermissionWindowInput) {
  const http = useHttpClient();
  const latest = useLatest(input);
  const isOnPage = useOnPage();
  const [address] = useState(input.address);
  const [store] = useState(() => createPermissionDraftStore(permissionReadsAt(http, address)));
  const draft = usePermissionDraftState(store);
  const { saving, error, waiting, submit, confirm, cancel } = usePermissionSave((body: PermissionFields) =>
    savePermissions(http, address, body),
  );
  useEffect(() => void store.getState().load(), [store]);

  const finish = (wasSaved: boolean) => {
    if (!wasSaved) return;
    latest.read().onSaved();
    // Any window that is open after this one was shut is another's.
    if (isOnPage()) latest.read().onClose();
  };

  return {
    store,
    draft,
    maySave: maySaveDraft(draft),
    saving,
    error,
    waiting,
    save() {
      const now = store.getState();
      return submit(now.saveFields(), moveQuestion(now)).then(finish);
    },
    confirmMove: () => confirm().then(finish),
    cancelMove: cancel,
  };
}
