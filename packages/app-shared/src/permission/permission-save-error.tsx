import { bringIntoView } from '@velmora/ui/form/bring-into-view';
import { Alert } from '@velmora/ui/modal/alert';

/** Why a save of 權限 was refused. It stands under the list, and draws nothing for the empty text. */
export function PermissionSaveError({ error }: { error: string }) {
  return (
    error && (
      <Alert
        ref={bringIntoView}
        tone="error"
        role="alert"
        data-test="permission-window-error"
        className="mt-3 scroll-mb-4"
      >
        {error}
      </Alert>
    )
  );
}
