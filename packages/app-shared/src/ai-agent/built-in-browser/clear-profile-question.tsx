/*
 * Asks for confirmation before the browser's profile is cleared, and moves between three states:
 * asking, busy and failed. Success is not a state, because the parent is told through `onClose`
 * and removes the dialog.
 */
import { useState } from 'react';

import { BROWSER_MENU_WORDS } from '@velmora/core/ai-agent/built-in-browser/browser-words';
import type { BuiltInBrowser } from '@velmora/core/platform/built-in-browser';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';

/** The dialog stays open after a failure, so that the person does not believe that their sign-ins are deleted. */
export function ClearProfileQuestion({
  builtInBrowser,
  onClose,
}: {
  builtInBrowser: BuiltInBrowser;
  onClose(): void;
}) {
  const [state, setState] = useState<'asking' | 'busy' | 'failed'>('asking');

  function clear(): void {
    // Also leaves `failed`, so the error message disappears while a second try runs.
    setState('busy');
    // The failure handler is the second argument of `then`, so it answers a rejected
    // `clearProfile` and not an error thrown by `onClose`.
    builtInBrowser.clearProfile().then(onClose, () => setState('failed'));
  }

  return (
    <ConfirmDialog
      open
      danger
      title={BROWSER_MENU_WORDS.clearProfile}
      message={BROWSER_MENU_WORDS.clearProfileQuestion}
      confirmLabel={BROWSER_MENU_WORDS.clearProfileConfirm}
      busy={state === 'busy'}
      error={state === 'failed' ? BROWSER_MENU_WORDS.clearProfileFailed : null}
      onConfirm={clear}
      onCancel={onClose}
      testId="browser-clear-profile"
      confirmTestId="browser-clear-profile-confirm"
      cancelTestId="browser-clear-profile-cancel"
    />
  );
}
