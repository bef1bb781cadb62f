import type { CredentialBody, CredentialFormPorts } from '@velmora/core/credentials/credential-form-records';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { RowCall } from '@velmora/core/list-table/list-answer';
import { savedCredentialFormPorts } from './credential-form-ports';

/**
 * The initial values for the forms of the list's rows. Until the list was read again, a row has its values from before
 * the last save. A form with these would save the old name again.
 */
export function createCredentialRowForms(http: HttpClient) {
  const sent = new Map<string, { was: RowCall['values']; now: RowCall['values'] }>();

  return {
    formOf(listed: RowCall): { editCall: RowCall; ports: CredentialFormPorts } {
      const last = sent.get(listed.url);
      const values = last && holdsSameData(last.was, listed.values) ? last.now : listed.values;
      const editCall = { ...listed, values };
      const ports = savedCredentialFormPorts(http, editCall);

      async function save(body: CredentialBody): Promise<void> {
        const saving = { was: listed.values, now: withSaved(values, body) };
        sent.set(listed.url, saving);
        try {
          await ports.save(body);
        } catch (failure) {
          if (sent.get(listed.url) === saving) sent.delete(listed.url);
          throw failure;
        }
      }
      return { editCall, ports: { ...ports, save } };
    },
  };
}

const withSaved = (values: RowCall['values'], { name, post_prompt: brand }: CredentialBody) => ({
  ...values,
  ...(name !== undefined && { name }),
  ...(brand !== undefined && { brand }),
});
