import { moveQuestion } from '@velmora/core/permission/move-question';
import { maySaveDraft } from '@velmora/core/permission/permission-draft';
import { permissionReadsAt } from '@velmora/core/permission/permission-requests';
import { useLatest } from '../shared/use-latest';
import { useIsMounted } from '../shared/use-is-mounted';
import { useThingPermissions } from './use-thing-permissions';

export interface PermissionWindowInput {
  /** Later changes are ignored, so another item needs a new dialog. */
  address: string;
  onSaved: () => void;
  onClose: () => void;
  /** Called if a save is refused after the dialog was closed. */
  onRefusedLate: (words: string) => void;
}

export function usePermissionWindow(input: PermissionWindowInput) {
  const latest = useLatest(input);
  const isMounted = useIsMounted();
  const { draftStore: store, draft, permissionSave } = useThingPermissions(input.address, permissionReadsAt);
  const { saving, error, waiting, submit, confirm, cancel, refusal } = permissionSave;

  const finish = (wasSaved: boolean) => {
    if (!wasSaved) {
      if (!isMounted()) latest.read().onRefusedLate(refusal());
      return;
    }
    latest.read().onSaved();
    // If this dialog was already closed, `onClose` would close another one that is open now.
    if (isMounted()) latest.read().onClose();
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
      return submit(now.fieldsOverNewest(), moveQuestion(now)).then(finish);
    },
    confirmMove: () => confirm().then(finish),
    cancelMove: cancel,
  };
}
