import type { Fresh } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { PermissionFields } from '@velmora/core/permission/permission-answer';
import { savePermissions, type PermissionReads } from '@velmora/core/permission/permission-requests';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../http/http-client-context';
import { createPermissionDraftStore } from './permission-draft-store';
import { usePermissionSave } from './use-permission-save';

/**
 * The permissions of one item. They are read when its dialog opens, and saved at the same address. `openedAt` is null
 * if the person may not read them. Later changes of `openedAt` and `readsAt` are ignored.
 */
export function useThingPermissions(
  openedAt: string | null,
  readsAt: (http: HttpClient, address: string) => PermissionReads,
) {
  const http = useHttpClient();
  const [address] = useState(openedAt);
  // Without an address the draft is never loaded, so no request is sent to the empty address.
  const [draftStore] = useState(() => createPermissionDraftStore(readsAt(http, address ?? '')));
  const draft = useStore(draftStore);
  const permissionSave = usePermissionSave((body: Fresh<PermissionFields>) =>
    savePermissions(http, address ?? '', body),
  );

  useEffect(() => {
    if (address !== null) void draftStore.getState().load();
  }, [address, draftStore]);

  return { address, draftStore, draft, permissionSave };
}
