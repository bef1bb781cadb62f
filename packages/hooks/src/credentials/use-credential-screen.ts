/*
 * Keeps in a single state value which dialog is open above the list of credentials, so two can
 * never be open at once. Row actions and the opening functions replace that value, and closing
 * puts the empty one back. The two forms get their ports at the moment of opening, made from the
 * clicked row or from the chosen place.
 */
import { useQueryClient } from '@tanstack/react-query';
import type { AccountService } from '@velmora/core/credentials/account-connection';
import type { CredentialFormPorts } from '@velmora/core/credentials/credential-form-records';
import {
  CREDENTIAL_LIST_ADDRESS,
  type CredentialConnectTo,
  type CredentialSaveTo,
} from '@velmora/core/credentials/credential-requests';
import { credentialEditOf, type CredentialEdit } from '@velmora/core/credentials/credential-row-acts';
import type { RowCall } from '@velmora/core/list-table/list-answer';
import { useCallback, useState } from 'react';
import { useHttpClient } from '../http/http-client-context';
import { reloadListTable } from '../list-table/reload-list-table';
import { newCredentialFormPorts, savedCredentialFormPorts } from './credential-form-ports';

export type OpenCredentialDialog =
  | { kind: 'none' }
  | { kind: 'new'; ports: CredentialFormPorts }
  | { kind: 'connect'; connectTo: CredentialConnectTo }
  | { kind: 'account-connect'; service: AccountService; connectTo: CredentialConnectTo }
  | (CredentialEdit & { ports: CredentialFormPorts });

const NOTHING_OPEN: OpenCredentialDialog = { kind: 'none' };

/** Which dialog is open above the list of credentials. */
export function useCredentialScreen() {
  const http = useHttpClient();
  const cache = useQueryClient();
  const [open, setOpen] = useState(NOTHING_OPEN);
  // Keeps its identity while the cache is the same, so effects may depend on it.
  const reload = useCallback(() => reloadListTable(cache, CREDENTIAL_LIST_ADDRESS), [cache]);

  return {
    open,
    reload,
    /** Opens the form if the pencil of a row was clicked. Does nothing for other actions. */
    onAct(call: RowCall) {
      const edit = credentialEditOf(call);
      // The ports are made once per click and then stay in the state. Making them during render
      // would gain nothing, because a mounted form ignores later ports.
      if (edit) setOpen({ ...edit, ports: savedCredentialFormPorts(http, call) });
    },
    openNew: (saveTo: CredentialSaveTo) =>
      setOpen({ kind: 'new', ports: newCredentialFormPorts(http, saveTo) }),
    openConnect: (connectTo: CredentialConnectTo) => setOpen({ kind: 'connect', connectTo }),
    openAccountConnect: (service: AccountService, connectTo: CredentialConnectTo) =>
      setOpen({ kind: 'account-connect', service, connectTo }),
    close: () => setOpen(NOTHING_OPEN),
  };
}
