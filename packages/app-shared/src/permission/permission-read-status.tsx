/*
 * Chooses what to show for the read status of a draft: a loading line, a failure with a way to
 * read again, or the content.
 */
import type { DraftStatus } from '@velmora/core/permission/permission-draft';
import { PERMISSION_LOADING, PERMISSION_READ_FAILED } from '@velmora/core/permission/permission-words';
import { failedRead } from '@velmora/core/async/read';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import type { ReactNode } from 'react';

export interface PermissionReadStatusProps {
  status: DraftStatus;
  readAgain?: (() => void) | undefined;
  children?: ReactNode;
}

/** Until everything is read, and if that fails, one line replaces the content. */
export function PermissionReadStatus({ status, readAgain, children }: PermissionReadStatusProps) {
  if (status === 'loading')
    return <StatusText data-test="permission-loading">{PERMISSION_LOADING}</StatusText>;
  // Any status other than loading and failed counts as read, so a new status would show the
  // children.
  if (status !== 'failed') return children;
  // `readAgain` may be missing; it is handed on as it is.
  return <ReadFailed read={failedRead(PERMISSION_READ_FAILED, readAgain)} data-test="permission-failed" />;
}
