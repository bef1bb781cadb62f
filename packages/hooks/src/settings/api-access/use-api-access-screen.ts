/*
 * Tracks which dialog is open, from the form to the display of a new token, and reloads the token
 * list once it may have changed.
 */
import { useQueryClient } from '@tanstack/react-query';
import { PERSONAL_TOKEN_LIST_ADDRESS } from '@velmora/core/settings/api-access/api-access-requests';
import { useState } from 'react';
import { reloadListTable } from '../../list-table/reload-list-table';

/** The open dialog. A new token is only stored here, while it is shown. */
export type ApiAccessDialog = { kind: 'none' } | { kind: 'form' } | { kind: 'reveal'; token: string };

const NONE: ApiAccessDialog = { kind: 'none' };

export function useApiAccessScreen() {
  const cache = useQueryClient();
  const [open, setOpen] = useState(NONE);
  const readTokensAgain = () => void reloadListTable(cache, PERSONAL_TOKEN_LIST_ADDRESS);
  return {
    open,
    openForm: () => setOpen({ kind: 'form' }),
    // Replaces the form directly; the list is reloaded when the token is closed.
    made: (token: string) => setOpen({ kind: 'reveal', token }),
    close(mayBeMade: boolean) {
      setOpen(NONE);
      if (mayBeMade) readTokensAgain();
    },
    // Leaving this dialog also drops the token from the state.
    closeReveal() {
      setOpen(NONE);
      readTokensAgain();
    },
  };
}
