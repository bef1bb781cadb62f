import type { Fresh } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { MoveQuestion } from '@velmora/core/permission/move-question';
import type { PermissionFields } from '@velmora/core/permission/permission-answer';
import { savePermissions, type PermissionReads } from '@velmora/core/permission/permission-requests';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../http/http-client-context';
import { useLatest } from '../shared/use-latest';
import { createPermissionDraftStore } from './permission-draft-store';
import { createPermissionSave } from './permission-save';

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

/** Creates one save for each mounted form. It always uses the newest `send`. */
export function usePermissionSave<Body, Question = MoveQuestion>(send: (body: Body) => Promise<unknown>) {
  const latestSend = useLatest(send);
  const [{ store, ...commands }] = useState(() =>
    createPermissionSave<Body, Question>((body) => latestSend.read()(body)),
  );
  /** Also read after the form was unmounted, when the refusal can no longer be shown there. */
  const refusal = () => store.getState().error;
  return { ...useStore(store), ...commands, refusal };
}
