import {
  formPermissionShown,
  type FormPermissionSource,
} from '@velmora/core/permission/form-permission-rules';
import { formPermissionReadsOver } from '@velmora/core/permission/permission-requests';
import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../http/http-client-context';
import { changedFor, createFormPermission, newFieldsFor } from './form-permission';

/** The permissions in a settings form. The form is only drawn again when `changed` or `newFields` change. */
export function useFormPermission(source: FormPermissionSource) {
  const http = useHttpClient();
  const [{ draft, store, see, fields, afterSave }] = useState(() =>
    createFormPermission(formPermissionReadsOver(http)),
  );
  // A layout effect, so that the list of the previous row is never visible.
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
