import type { CredentialBody, CredentialFormPorts } from '@velmora/core/credentials/credential-form-records';
import {
  CREDENTIAL_LIST_ADDRESS,
  credentialEndpoints,
  type CredentialSaveTo,
} from '@velmora/core/credentials/credential-requests';
import { callAt } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { RowCall } from '@velmora/core/list-table/list-answer';
import { lookInListTable, readRowValues } from '@velmora/core/list-table/look-in-list-table';
import { isFilledText } from '@velmora/core/text/is-filled-text';
import { formPermissionReadsOver, permissionReadsOf } from '@velmora/core/permission/permission-requests';

/** Used by 「新增憑證」. The initial permissions come from the response with the places, so the 權限 pane sends no request. */
export function newCredentialFormPorts(http: HttpClient, saveTo: CredentialSaveTo): CredentialFormPorts {
  const { places, owner, grants, words, people } = saveTo;
  const { readCandidates, findPerson } = formPermissionReadsOver(http);

  return {
    isNew: true,
    readCandidates,
    findPerson,

    async readPermissions() {
      const place = places.find(({ value }) => value === saveTo.start) ?? places[0];
      if (!place) throw new Error('The site offers no place for a new credential.');
      return {
        owner,
        place,
        places,
        grants,
        may_manage: true,
        may_change_owner: false,
        may_change_place: true,
        words,
        kinds: [],
        candidates: place.candidates,
        people,
      };
    },

    async save({ place, name = '', type = '', data = {}, grants: sent }) {
      const address = places.find(({ value }) => value === place)?.url;
      if (address === undefined) throw new Error('This place takes no new credential.');
      const body = { name, type, data, grants: sent };
      const { create } = credentialEndpoints;
      const look = lookInListTable(http, create, CREDENTIAL_LIST_ADDRESS, name);
      await callAt(http, create, address, { body, look });
    },
  };
}

/** Used for an existing credential. Its row contains the address for saving. */
export const savedCredentialFormPorts = (http: HttpClient, editCall: RowCall): CredentialFormPorts => ({
  ...permissionReadsOf(http, editCall),
  isNew: false,
  save: (body) =>
    callAt(http, credentialEndpoints.save, editCall.url, {
      body: () => withNewestTexts(http, editCall, body),
    }),
});

/** The texts that each save has, and their names in the row. */
const SAVED_TEXTS = { name: 'name', post_prompt: 'brand' } as const;

/** A text that was not changed in this form is sent as it is now, since another window may have changed it. */
async function withNewestTexts(
  http: HttpClient,
  editCall: RowCall,
  body: CredentialBody,
): Promise<CredentialBody> {
  const textIn = (values: RowCall['values'] | null, key: keyof typeof SAVED_TEXTS) => {
    const text = values?.[SAVED_TEXTS[key]];
    return isFilledText(text) ? text : null;
  };
  const unchanged = (['name', 'post_prompt'] as const).filter(
    (key) => key in body && (body[key] ?? null) === (textIn(editCall.values, key)?.trim() ?? null),
  );
  if (unchanged.length === 0) return body;
  const newest = await readRowValues(http, CREDENTIAL_LIST_ADDRESS, editCall);
  return Object.assign({}, body, ...unchanged.map((key) => ({ [key]: textIn(newest, key) ?? body[key] })));
}
