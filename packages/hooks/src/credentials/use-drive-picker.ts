import { useQuery } from '@tanstack/react-query';
import {
  DRIVE_PICKER_OPEN,
  DRIVE_PICKER_RECONNECT_NEEDED,
  readDrivePicker,
  type DrivePickerState,
} from '@velmora/core/credentials/drive-picker';
import { failureOf } from '@velmora/core/http/request-failures';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../http/http-client-context';
import { useOptionalDrivePicking } from '../platform/platform-context';
import { useLatest } from '../shared/use-latest';
import { useIsMounted } from '../shared/use-is-mounted';
import { createDrivePickingStore } from './drive-picking-store';

export type DrivePickerBody =
  | { kind: 'loading' | 'not_found' | 'failed' }
  /**
   * `state` may differ from that in `answer`, because opening the chooser may have shown that the account must be
   * connected again.
   */
  | { kind: 'ready'; answer: DrivePickerState; state: string };

/**
 * The Drive Picker of a Google account. Use `credentialId` and `file` as the React key of the component, because the
 * chosen files belong to them.
 */
export function useDrivePicker(credentialId: string, file: string | null, opensAtOnce: boolean) {
  const http = useHttpClient();
  const chooser = useLatest(useOptionalDrivePicking());
  const isMounted = useIsMounted();
  const [picking] = useState(() => createDrivePickingStore({ http, chooser: chooser.read, isMounted }));
  const { picked, busy, failed, reconnectNeeded } = useStore(picking.store);
  const { data, error } = useQuery({
    queryKey: ['drive-picker', credentialId, file],
    queryFn: () => readDrivePicker(http, credentialId, file),
  });

  const body = bodyOf(data, error, reconnectNeeded);
  const mayOpen = body.kind === 'ready' && body.state === DRIVE_PICKER_OPEN;
  useEffect(() => {
    if (opensAtOnce && mayOpen && data) void picking.openByItself(data);
  }, [opensAtOnce, mayOpen, data, picking]);

  return { body, picked, busy, failed, open: () => (data ? picking.open(data) : Promise.resolve()) };
}

export type DrivePickerScreen = ReturnType<typeof useDrivePicker>;

function bodyOf(
  answer: DrivePickerState | undefined,
  error: unknown,
  reconnectNeeded: boolean,
): DrivePickerBody {
  if (answer)
    return { kind: 'ready', answer, state: reconnectNeeded ? DRIVE_PICKER_RECONNECT_NEEDED : answer.state };
  if (!error) return { kind: 'loading' };
  return { kind: failureOf(error)?.status === 404 ? 'not_found' : 'failed' };
}
