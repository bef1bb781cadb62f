import {
  formPermissionShown,
  type FormPermissionSource,
} from '@velmora/core/permission/form-permission-rules';
import { formPermissionReadsOver } from '@velmora/core/permission/permission-requests';
import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../http/http-client-context';
import { changedFor, createFormPermission, newFieldsFor } from './form-permission';

/** A settings form's 權限. The form draws again only when `changed` or `newFields` change. */
export function useFormPermission(source: FormPermissionSource) {
  const http = useHttpClient();
  const [{ draft, store, see, fields, afterSave }] = useState(() =>
    createFormPermission(formPermissionReadsOver(http)),
  );
  // Before the paint, so that the pane never shows the list of the row before.
  useLayoutEffect(() => see(source));

  return {
    draft,
    shown: formPermissionShown(source.address),
    changed: useStore(store, changedFor(source.key)),
    newFields: useStore(store, newFieldsFor(source.key)),
    fields,
    afterSave,
  };
}
