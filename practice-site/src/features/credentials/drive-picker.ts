/*
 * Answers what the file chooser needs to know about a Google account, and serves a plain page in
 * place of the chooser itself.
 */
import { drivePickerEndpoint } from '@velmora/core/credentials/drive-picker';
import { found } from '../../kit/refusal';
import { openRoute, serve } from '../../kit/serve';
import { sitePage } from '../../shared/site-page';
import { GOOGLE_ACCOUNT } from './credential-kind';

/** Google's file chooser is not played here: the page only says what would happen. */
export const drivePickerRoutes = [
  serve(drivePickerEndpoint, ({ person, params, query }, { tables }) => {
    // All three must match, so another person's account or another kind of credential is refused
    // just like an unknown id.
    const own = { id: params.credentialId, ownerId: person.id, type: GOOGLE_ACCOUNT };
    const { login, status } = found(tables.credentials.find(own));
    return {
      state: status === 'reconnect_needed' ? status : 'open',
      account: login,
      file: query.file,
      picker: null,
    };
  }),

  openRoute('GET', '/settings/credentials/google/:id/drive-picker', () =>
    sitePage('選擇雲端硬碟檔案', '<p>這是練習用的網站，這裡會打開 Google 的檔案選擇器。</p>'),
  ),
];
