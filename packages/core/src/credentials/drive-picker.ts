import * as v from 'valibot';
import { call, callAt, endpoint } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { failureOf } from '../http/request-failures';
import { isRecord } from '../value/is-record';
import type { GooglePicker } from '../platform/google-picker';

/**
 * The name of the query parameter for the file that the agent asked for. It is the same in the page's address and in
 * the request.
 */
export const DRIVE_PICKER_FILE_QUERY = 'file';

/** The `state` in which the person may pick files. Every other state is a reason why they may not. */
export const DRIVE_PICKER_OPEN = 'open';
export const DRIVE_PICKER_RECONNECT_NEEDED = 'reconnect_needed';

export const drivePickerEndpoint = endpoint({
  method: 'GET',
  path: '/credential/api/credentials/:credentialId/drive-picker',
  query: v.object({ [DRIVE_PICKER_FILE_QUERY]: v.optional(v.string()) }),
  answer: v.object({
    state: v.string(),
    /** The email address of the account. */
    account: v.nullish(v.string(), null),
    file: v.nullish(v.string(), null),
    /** The settings for opening Google's file chooser. */
    picker: v.nullish(
      v.object({ token_url: v.string(), api_key: v.string(), project_number: v.string() }),
      null,
    ),
  }),
});

export type DrivePickerState = v.InferOutput<typeof drivePickerEndpoint.answer>;

export const readDrivePicker = (http: HttpClient, credentialId: string, file: string | null) =>
  call(http, drivePickerEndpoint, {
    params: { credentialId },
    query: { [DRIVE_PICKER_FILE_QUERY]: file ?? undefined },
  });

/** The request is sent to the `token_url` of the picker. */
const tokenEndpoint = endpoint({
  method: 'POST',
  path: '…',
  whenLost: 'again',
  does: 'ask',
  answer: v.object({ access_token: v.string() }),
});

export type DrivePickerToken =
  | { kind: 'token'; accessToken: string }
  | { kind: 'reconnect_needed' }
  | { kind: 'failed' };

/** Requests the token with which the file chooser is opened. `tokenUrl` comes from `readDrivePicker`. Never rejects. */
export async function askDrivePickerToken(http: HttpClient, tokenUrl: string): Promise<DrivePickerToken> {
  try {
    const { access_token: accessToken } = await callAt(http, tokenEndpoint, tokenUrl);
    return { kind: 'token', accessToken };
  } catch (error) {
    return { kind: failureOf(error)?.status === 409 ? 'reconnect_needed' : 'failed' };
  }
}

export interface PickedItem {
  id: string;
  name: string;
}

/** The files and folders that were picked in Google's file chooser. Empty if the person cancelled. */
export function pickedItemsOf(picker: GooglePicker, data: unknown): PickedItem[] {
  const { Response, Document, Action } = picker;
  if (!isRecord(data) || data[Response.ACTION] !== Action.PICKED) return [];
  const documents = data[Response.DOCUMENTS];
  const text = (value: unknown) => (typeof value === 'string' ? value : '');
  return (Array.isArray(documents) ? documents : [])
    .filter(isRecord)
    .map((document) => ({ id: text(document[Document.ID]), name: text(document[Document.NAME]) }))
    .filter(({ id }) => id !== '');
}
