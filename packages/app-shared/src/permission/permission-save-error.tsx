import { bringIntoView } from '@velmora/ui/form/bring-into-view';
import { Alert } from '@velmora/ui/modal/alert';

/** The reason why 權限 could not be saved. For an empty text, nothing is shown. */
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
