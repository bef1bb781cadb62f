/*
 * Asks before deleting a project, and lets the person confirm only once the typed text matches the
 * saved name. `useProjectDelete` holds the open state, the typed text, the busy flag and the
 * error; the button, the text box and the dialog only call into it. `onGone` runs after a
 * confirmed deletion has succeeded.
 */
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { deleteNameMatches } from '@velmora/core/settings/project/profile/profile-form';
import {
  DELETE_PROJECT_LABEL,
  deleteProjectTypeLine,
  deleteProjectWarning,
} from '@velmora/core/settings/project/profile/profile-words';
import { useProjectDelete } from '@velmora/hooks/settings/project/profile/use-danger-zone';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { useId } from 'react';
import type { WayOutProps } from './way-out-props';

/** This cannot be undone, so the person must type the project's name. */
export function DeleteProject({ projectId, projectName, offered, onGone }: WayOutProps) {
  // Ties the line that says what to type to the text box, which has no label of its own.
  const lineId = useId();
  const question = useProjectDelete(projectId, { nameOf: () => projectName, tell: useRefusalToast() });

  // The dialog stands outside the `offered` check, so losing the button does not close it.
  return (
    <>
      {offered && (
        <Button variant="danger-outline" onClick={question.openDelete}>
          {DELETE_PROJECT_LABEL}
        </Button>
      )}
      <ConfirmDialog
        open={question.open}
        danger
        title={DELETE_PROJECT_LABEL}
        message={deleteProjectWarning(projectName)}
        confirmLabel={DELETE_PROJECT_LABEL}
        confirmDisabled={!deleteNameMatches(question.typed, projectName)}
        busy={question.busy}
        error={question.error}
        onCancel={question.cancel}
        onConfirm={async () => {
          // A falsy result keeps the person here, where the dialog can show `question.error`.
          if (await question.confirm(projectName)) onGone();
        }}
      >
        <div className="space-y-2">
          <StatusText id={lineId} className="wrap-anywhere">
            {deleteProjectTypeLine(projectName)}
          </StatusText>
          <TextInput
            autoFocus
            aria-labelledby={lineId}
            maxLength={255}
            autoComplete="off"
            placeholder={projectName}
            value={question.typed}
            onChange={(words) => question.type(String(words))}
          />
        </div>
      </ConfirmDialog>
    </>
  );
}
