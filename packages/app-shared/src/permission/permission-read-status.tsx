import type { DraftStatus } from '@velmora/core/permission/permission-draft';
import { PERMISSION_LOADING, PERMISSION_READ_FAILED } from '@velmora/core/permission/permission-words';
import { StatusText } from '@velmora/ui/form/status-text';
import type { ReactNode } from 'react';

/** One line stands for everything while the read is out, and after it failed. */
export function PermissionReadStatus({ status, children }: { status: DraftStatus; children?: ReactNode }) {
  if (status === 'loading')
    return <StatusText data-test="permission-loading">{PERMISSION_LOADING}</StatusText>;
  if (status !== 'failed') return children;
  return (
    <StatusText tone="error" role="alert" data-test="permission-failed">
      {PERMISSION_READ_FAILED}
    </StatusText>
  );
}
